-- Figures: models that stand on the ground and walk over it. The hero and all beasts are such.
--
--     local deer = figures.new(figures.Type.Monster, figures.look("beast", "body"), place, facing,
--         function(deer) end)                      -- it has its object: `deer.model` can do it all
--     deer:walk_to(point, function() end)          -- at its `speed`; the function may be left out
--     deer:perform("wave", function() end)         -- a clip, once
--     function deer:tapped() end
--
-- It is `tall` metres high. At rest it shows the clip `resting`, and on its way the clip `walking`.

local ground = require "game/ground"

local figures = {
    Type = ModelData.EntityType,
    still = false, -- for pictures: clips and effects stand still, and the herd stays where it is
}

-- The client reads this: how many bones move a vertex.
SkinQualityConfig = { MainRole = 4, Mount = 2, Monster = 2 }

local FADE = 0.2 -- seconds from one clip to the next
local Wrap, Fade = ModelData.WrapMode, ModelData.EAnimCrossFadeType

local by_key, last_key = {}, 0

local function level(vector) return Vector3.New(vector.x, 0, vector.z) end

local Figure = { speed = 1, resting = "stat", walking = "walk", tall = 1.8 }
Figure.__index = Figure

function Figure:put(place, facing)
    self.place, self.facing = ground.at(place), facing
    self.model:SetPosition(self.place)
    self.model:ImmediateDir(facing)
end

function Figure:face(point)
    local way = level(point - self.place)
    if way == Vector3.zero then return end
    self.facing = way:Normalized()
    self.model:SmoothDir(self.facing)
end

function Figure:walk_to(point, arrived)
    self.way = ground.way(self.place, point) -- its corners that are left
    self.goal, self.arrived, self.performing = self.way[#self.way], arrived, nil
end

function Figure:stop() self.way, self.goal, self.arrived = nil, nil, nil end

-- It stands meanwhile. `ended` isn't called if it is sent off or performs anew before that.
function Figure:perform(clip, ended)
    self:stop()
    self.clip, self.performing = clip, clip
    self.model:SetAnimation2(clip, Wrap.Once, Fade.True, 0, FADE / 2)
    self.model:RegisterAnimCallback(clip, function()
        if self.performing ~= clip then return end
        self.performing = nil
        if ended then ended() end
    end, ModelData.AnimCBMode.AnimCBOnce, 1, true)
end

function Figure:destroy()
    by_key[self.key], self.ready = nil, false
    self.model:Destroy()
end

-- It stops before what it can't enter.
local function advance(figure, seconds)
    local corner = level(figure.way[1])
    local to = level(figure.place):MoveTowards(corner, figure.speed * seconds)
    local is_free = ground.is_free(to)
    if is_free then
        figure:face(to)
        figure.place = ground.at(to)
        figure.model:SetPosition(figure.place)
        if to == corner then table.remove(figure.way, 1) end
    end
    if is_free and #figure.way > 0 then return end
    local arrived = figure.arrived
    figure:stop()
    if arrived then arrived() end
end

local function show_clip(figure)
    local clip = figure.performing or figure.goal and figure.walking or figure.resting
    local pace = figures.still and 0 or clip == figure.walking and figure.pace or 1
    if clip ~= figure.clip then
        figure.model:SetAnimation2(clip, Wrap.Loop, figure.clip and Fade.True or Fade.False, 0, FADE)
    end
    figure.clip = clip
    figure.model:SetAnimationSpeed(pace)
    figure.model:SetSpringBoneEnable(not figures.still)
end

-- A figure of "tools/sample_figures" with these of its parts. A number ends no part's name: "coat2"
-- takes the place of "coat".
function figures.look(name, ...)
    local look = VisualPropertyInfo.New()
    look:setBoneAndAnim(name .. "_bone", name .. "_anim")
    for _, part in ipairs({ ... }) do
        look:addPartElement(part:match("%a+"), name .. "_" .. part, name .. "_" .. part .. "_mat")
    end
    return look
end

function figures.new(type, look, place, facing, ready)
    last_key = last_key + 1
    local figure = setmetatable({ key = last_key, place = place, facing = facing }, Figure)
    by_key[figure.key] = figure
    figure.model = ModelDataManager.Instance:CreateModelData(figure.key, type, function()
        figure.ready = true
        figure:put(figure.place, figure.facing)
        figure.model:OpenCircleShadow(true)
        if ready then ready(figure) end
        show_clip(figure)
    end, look)
    figure.model:SetPosition(ground.at(place)) -- for what stands there until its bundles have come
    return figure
end

function figures.are_loading()
    for _, figure in pairs(by_key) do
        if not figure.ready then return true end
    end
    return false
end

function figures.start()
    CommonConst.OpenAnimationInstance = true -- baked figures play their clips,
    CommonConst.GlobalGpuSkinCrossFadeSwitch = true -- and fade between them
    for _, type in ipairs({ figures.Type.Mount, figures.Type.Monster }) do
        ModelDataManager.Instance:SetModelResPath(type, "model/characters/{0}.kessab")
    end
end

function figures.update(seconds)
    for key = 1, last_key do
        local figure = by_key[key]
        if figure and figure.ready then
            if figure.goal and seconds > 0 then advance(figure, seconds) end
            if by_key[key] then show_clip(figure) end
        end
    end
end

function figures.tap(at)
    local keys = ModelDataManager.Instance:GetHitEntitysByScreenPos(Vector3.New(at.x, at.y, 0), {})
    local figure = by_key[keys[1]]
    if not (figure and figure.tapped) then return false end
    figure:tapped()
    return true
end

return figures
