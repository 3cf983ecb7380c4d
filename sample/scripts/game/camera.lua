-- The camera looks at its `focus` from a circle around it. It goes around by itself until the player
-- turns it, with a drag or with a gamepad's stick. In front of trees and buildings it comes nearer.
-- The game's ear goes with it.
--
--     camera.focus = Vector3.New(2, 0.9, 5)
--     local at = camera.main:WorldToScreen(point)
--     camera.stand(118, 13)                            there on the circle, from where it goes on
--     if camera.sees(lever, pixel) then ... end        its collider is at that pixel

local ground = require "game/ground"
local hints = require "ui/hints"

local camera = { focus = Vector3.New(0, 0.9, 0), distance = 10.2 } -- and `main`, the component

local DRIFT, STICK = 9, 120 -- degrees in a second
local DRAG = 160 -- degrees for the height of the screen
local LOWEST, HIGHEST = 4, 55
local ABOVE_GROUND = 0.6
local NEAREST = 2.2
local NEARER, FARTHER = 6, 1.2 -- how fast it comes and goes: shares of the way in a second
local LOOKOUT = 1.3 -- metres beside it that count too, so that it begins in time

local around, above -- degrees
local reach -- from the focus to the eye
local drifting = true
local ear
local turned -- ends the hint

function camera.stand(at, height) around, above, reach = at, height, nil end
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

    InputEventManager.GetInstance().onDrag = on_drag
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

-- Only what is worth a detour has a collider on these layers.
local solid
local function room_behind(away)
    solid = solid or bit.bor(bit.lshift(1, Engine.Layers.Find("Plants")),
        bit.lshift(1, Engine.Layers.Find("Building")))
    local beside = Vector3.Cross(Vector3.up, away):Normalized() * LOOKOUT
    local room = camera.distance
    for side = -1, 1 do
        local way = away * camera.distance + beside * side
        local hit = Engine.Physics.Raycast(camera.focus, way:Normalized(), room, solid)
        room = hit and math.max(hit.distance - 0.3, NEAREST) or room
    end
    return room
end

-- The world calls this in every frame, with the seconds that have passed for it.
function camera.place(seconds)
    if drifting then around = around + DRIFT * seconds end
    local arc, rise = math.rad(around), math.rad(above)
    local away = Vector3.New(math.sin(arc) * math.cos(rise), math.sin(rise), math.cos(arc) * math.cos(rise))
    if seconds > 0 then
        local room = room_behind(away)
        reach = reach or room
        reach = reach + (room - reach) * math.min(seconds * (room < reach and NEARER or FARTHER), 1)
    end
    local eye = camera.main.transform
    local place = camera.focus + away * (reach or camera.distance)
    place = Vector3.New(place.x, math.max(place.y, height_at(place) + ABOVE_GROUND), place.z)
    eye.position = place
    eye:LookAt(camera.focus)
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
