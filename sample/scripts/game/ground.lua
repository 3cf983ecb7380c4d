-- Where one can stand on the present map, and how to walk there.
--
--     local place = ground.at(point)                   the ground below or above it
--     if ground.hides(point, eye) then ... end         a hill is between them
--     if ground.is_free(point) then ... end            no water, and nothing in the way
--     local corners = ground.way(from, to)             around whatever stands between
--     local place = ground.with_room(point, 0.9)       beside it, if something is nearer than that

local ground = {}

local CORNER = -32 -- of every map's walk map, in x and z. Its cells are metres
local BLOCKED = 1
local HIGHEST, LOWEST = 40, -20
local BACK = 0.25 -- metres from one try to the next

local layers

local function hit_on_way(from, way, metres)
    layers = layers or bit.lshift(1, Engine.Layers.Find("Terrain"))
    return Engine.Physics.Raycast(from, way, metres, layers)
end

function ground.at(point)
    local hit = hit_on_way(Vector3.New(point.x, HIGHEST, point.z), Vector3.down, HIGHEST - LOWEST)
    return Vector3.New(point.x, hit and hit.point.y or 0, point.z)
end

function ground.hides(point, eye) return hit_on_way(point, eye - point, point:Distance(eye)) ~= nil end

function ground.is_free(point)
    return not MapInstance.Instance:IsMask(Vector2.New(point.x - CORNER, point.z - CORNER), BLOCKED)
end

-- If one can't stand there, it leads to the last free place before.
function ground.way(from, to)
    while not ground.is_free(to) and to:Distance(from) > BACK do to = to:MoveTowards(from, BACK) end
    local path = Navigation.NavMesh.CalculatePath(from, ground.at(to))
    local Status, corners = Navigation.NavPath.Status, path.corners
    if path.status == Status.None then return { to } end
    if path.status == Status.Complete then corners[#corners] = to end
    if #corners > 1 then table.remove(corners, 1) end
    return corners
end

local AROUND = 8 -- places that it asks for
local STEPS, STEP = 12, 0.15 -- away from what is in the way, in metres
local REACH = 0.3 -- metres from a place to where one can stand

function ground.with_room(point, metres)
    for _ = 1, STEPS do
        local away = Vector3.zero
        for i = 1, AROUND do
            local arc = i / AROUND * 2 * math.pi
            local side = Vector3.New(math.sin(arc), 0, math.cos(arc))
            if not Navigation.NavMesh.SamplePosition(ground.at(point + side * metres), REACH) then
                away = away - side
            end
        end
        if away:Magnitude() < 0.1 then break end
        point = point + away:Normalized() * STEP
    end
    return point
end

return ground
