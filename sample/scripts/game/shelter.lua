-- A shelter stands on the way to the beach. It keeps the rain off, and one walks around its posts.

local shelter = {}

local POSTS, AWAY = 6, 1.85 -- metres from its middle
local SIZE = Vector3.New(0.25, 2, 0.25)

function shelter.arrive(map)
    if map ~= "island" then return end
    local middle = Engine.SceneObject.Find("Shelter").transform.position
    for i = 1, POSTS do
        local arc = (i - 0.5) / POSTS * 2 * math.pi
        local post = middle + Vector3.New(math.sin(arc) * AWAY, 1, math.cos(arc) * AWAY)
        TerrainHelper.Instance:AddDynamicBlock(Bounds.New(post, SIZE), 0, 0)
    end
end

return shelter
