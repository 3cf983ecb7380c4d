-- The camera goes around its `focus`, by itself until the player turns it, with a drag or with a
-- gamepad's stick. It looks a little past it, towards the middle of the map. Walls keep it nearer;
-- trees, roofs and crystals give way where they would hide the focus, and it rises above a hill that
-- does. The game's ear goes with it.
--
--     camera.focus = Vector3.New(2, 0.9, 5)
--     local at = camera.main:WorldToScreen(point)
--     camera.stand(118, 13)                            there on the circle, from where it goes on
--     if camera.sees(lever, pixel) then ... end        its collider is at that pixel

local ground = require "game/ground"
local hints = require "ui/hints"
local left_button = require "ui/left_button"

local camera = { focus = Vector3.New(0, 0.9, 0), distance = 10.2 } -- and `main`, the component

local DRIFT, STICK = 9, 120 -- degrees in a second
local DRAG = 160 -- degrees for the height of the screen
local LOWEST, HIGHEST = 4, 55
local ABOVE_GROUND = 0.6
local NEAREST = 2.2
local NEARER, FARTHER = 6, 1.2 -- how fast it comes and goes: shares of the way in a second
local HOLE = 1.3 -- metres from the focus, in what gives way
local LOOKOUT = 1.3 -- metres beside it that count too, so that it begins in time
local LIFT, LEEWAY = 40, 2 -- degrees: in a second, and so far below it has to be free to come down
local KNEES = Vector3.New(0, 0.5, 0) -- below the focus: down to there no hill hides the hero
local PAST, FARTHEST = 0.4, 2.6 -- the share of the way to the middle, and the most metres of it

local around, above -- degrees
local lift = 0 -- more of them, above a hill
local reach -- from the focus to the eye
local drifting = true
local ear
local turned -- ends the hint

function camera.stand(at, height) around, above, lift, reach = at, height, 0, nil end
camera.stand(118, 13)

local function turn(sideways, upwards)
    around, above = around + sideways, math.max(LOWEST, math.min(above + upwards, HIGHEST))
    drifting = false
    turned()
end

local function on_drag(_, moved)
    local degrees = DRAG / camera.main.pixelHeight
    turn(moved.x * degrees, -moved.y * degrees)
end

local function on_sticks(left_x, left_y, right_x, right_y)
    local x, y, degrees = left_x + right_x, left_y + right_y, STICK * Engine.Time.delta
    if x ~= 0 or y ~= 0 then turn(x * degrees, -y * degrees) end
end

function camera.start()
    camera.main = ImageEffectManager.GetMainCamera()
    soundManager.GetInstance() -- makes the ear
    ear = Engine.SceneObject.Find("Sound").transform

    InputEventManager.GetInstance().onDrag = left_button(on_drag)
    JoystickInput.SetJoystickEventCallback(function() end, on_sticks)
    camera.main.object:AddComponent(JoystickInput)
    turned = hints.add("[FFD173]Drag[-] to look around")
end

-- Asked only once for each place: most of the time the camera stands still.
local ground_below, asked_at = 0, nil
local function height_at(place)
    if place ~= asked_at then ground_below, asked_at = ground.at(place).y, place end
    return ground_below
end
function camera.arrive() asked_at = nil end

local walls
local function room_behind(way)
    walls = walls or bit.lshift(1, Engine.Layers.Find("Building"))
    local far = way:Magnitude()
    local beside = Vector3.Cross(Vector3.up, way):Normalized() * LOOKOUT / camera.distance
    local room = camera.distance
    for side = -1, 1 do
        local ray = (way + beside * side):Normalized()
        local hit = Engine.Physics.Raycast(camera.focus, ray, room * far, walls)
        room = hit and math.max(hit.distance / far - 0.3, NEAREST) or room
    end
    return room
end

-- From the focus to the eye, for each metre of its reach: so the focus stays where it is in the
-- picture as that changes.
local function way_at(height, past)
    local arc, rise = math.rad(around), math.rad(height)
    return Vector3.New(math.sin(arc) * math.cos(rise), math.sin(rise), math.cos(arc) * math.cos(rise)) + past
end

local function is_behind_hill(way)
    return ground.hides(camera.focus - KNEES, camera.focus + way * (reach or camera.distance))
end

local function rise_above_hills(seconds, past)
    if is_behind_hill(way_at(above + lift, past)) then
        lift = math.max(0, math.min(lift + LIFT * seconds, HIGHEST - above))
    elseif lift > 0 and not is_behind_hill(way_at(above + lift - LEEWAY, past)) then
        lift = math.max(lift - LIFT * seconds, 0)
    end
end

-- The world calls this in every frame, with the seconds that have passed for it.
function camera.place(seconds)
    if drifting then around = around + DRIFT * seconds end
    local past = (Vector3.New(-camera.focus.x, 0, -camera.focus.z) * PAST):ClampMagnitude(FARTHEST)
        / camera.distance
    if seconds > 0 then rise_above_hills(seconds, past) end
    local way = way_at(math.min(above + lift, HIGHEST), past)
    if seconds > 0 then
        local room = room_behind(way)
        reach = reach or room
        reach = reach + (room - reach) * math.min(seconds * (room < reach and NEARER or FARTHER), 1)
    end
    local eye, far = camera.main.transform, reach or camera.distance
    local place = camera.focus + way * far
    place = Vector3.New(place.x, math.max(place.y, height_at(place) + ABOVE_GROUND), place.z)
    eye.position = place
    eye:LookAt(camera.focus + past * far)
    local seen, hole = camera.focus, camera.main.enabled and HOLE or 0
    Engine.Shader.SetGlobalVector("_SeenThrough", Vector4.New(seen.x, seen.y, seen.z, hole))
    ear.position, ear.rotation = eye.position, eye.rotation
end

function camera.sees(transform, pixel)
    local ray = camera.main:ScreenRay(Vector3.New(pixel.x, pixel.y, 0))
    for _, hit in ipairs(Engine.Physics.RaycastAll(ray.origin, ray.direction, 100, -1)) do
        if hit.collider.transform == transform then return true end
    end
    return false
end

return camera
