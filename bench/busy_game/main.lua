-- The game of "busy_frame_bench.cpp": everything that fills a frame, to be built and cleared by name.
--
--     busy.build("characters", 100)        the rest of its loading goes on over the next frames
--     if busy.is_ready() then ... end
--     busy.clear()

local camera = require "game/camera"
local figures = require "game/figures"
local finish = require "game/finish"
local hud = require "ui/hud"
local maps = require "game/maps"
local weather = require("scene.weather_ctrl")
local veil = require "ui/veil"
local widgets = require "ui/widgets"
local windows = require "ui/windows"

local KINDS = { "hit", "shrine_ring", "dust", "lightning" }
local WINDOWS = 10

busy = {}

local has_begun = false

local built, loading = {}, {}

local function keep(object)
    table.insert(built, function() Engine.SceneObject.Destroy(object) end)
    return object
end

-- In rows before the camera.
local function place_of(number, rows)
    return Vector3.New((number - 1) % rows - rows / 2, 0, math.floor((number - 1) / rows) - 2)
end

local function add_name(figure, number)
    local holder = keep(WDGTTools.AddChild(hud.object))
    UIFollowTarget.Create(holder.transform, figure.model:GetTransform())
    widgets.label(holder, "Visitor " .. number, 24, 0, 84, widgets.OUTLINED)
end

local function add_window(number, count)
    local panel = keep(WDGTTools.AddChild(hud.object))
    panel:AddComponent(UIPanel).depth = 100 + number
    for i = 1, count - 1 do
        widgets.sprite(panel, "disc", i % 75 * 20 - 740, 420 - math.floor(i / 75) * 20 - number * 80, 18, 18)
    end
    return widgets.label(panel, "0", 24, 0, 0)
end

local counters = {}

local builders = {}

function builders.characters(count)
    local look = figures.look("hero", "body", "hair", "sword", "coat")
    for number = 1, count do
        local figure = figures.new(figures.Type.OtherRole, look, place_of(number, 20),
            Vector3.back, function(figure) add_name(figure, number) end)
        figure.resting = "walk"
        table.insert(loading, function() return figure.ready end)
        table.insert(built, function() figure:destroy() end)
    end
end

function builders.effects(count)
    local info = SceneFx.mSceneBuildInfo
    for number = 1, count do
        local ready = false
        info:Reset()
        info.fxName, info.spawnPos = KINDS[number % #KINDS + 1], place_of(number, 20)
        info.fxType, info.forceCreate = SceneFx.SceneFxType.PlayLoop, true
        info.hideFxStrategy = FxManager.FxHideStrategy.NotHide
        info.sucCallBack = function() ready = true end
        local effect = CSceneFxManager.GetInstance():CreateSceneFx()
        effect:Create(info)
        table.insert(loading, function() return ready end)
        table.insert(built, function() effect:Destroy() end)
    end
end

function builders.rain()
    local control, who = weather.GetInstance(), keep(Engine.SceneObject.New("who")).transform
    control:prepare_rain()
    local begun = false
    table.insert(loading, function()
        if not begun and control:can_rain() then
            begun = true
            control:rain("downpour", camera.main, who, 3, 0.1)
        end
        return begun
    end)
    table.insert(built, function() control:stop_rain(0) end)
end

-- Comes last, and stays: a map's grass is loaded only once.
local grass

function builders.grass()
    if grass then return end
    grass = Engine.SceneObject.New("Grass"):AddComponent(GrassGPUManager)
    grass:SetCullingDistance(9, 21)
    grass:InitGrass(maps.current, camera.main, Engine.SceneObject.New("role").transform)
    table.insert(loading, function() return grass.mGrassData end)
end

function builders.sky()
    local sky = keep(Engine.SceneObject.Copy(SyncResLoader.LoadSceneObjectFromBundle("world/sky.kessab")))
    local manager = sky:GetComponent(SkyMgr)
    manager.timeline = 9.5
end

function builders.stack()
    finish.stack = finish.stack or finish.give(camera.main)
    finish.stack.enabled = true
    table.insert(built, function() finish.stack.enabled = false end)
end

function builders.widgets(count)
    for number = 1, WINDOWS do table.insert(counters, add_window(number, count / WINDOWS)) end
    table.insert(built, function() counters = {} end)
end

function busy.can_begin() return has_begun end

function busy.build(what, count) builders[what](count) end

-- A text in each window changes with the frame, unless this is false.
busy.counts = true

function busy.open_window(layout) windows.show(windows.new { layout = layout, atlases = { "seaside" } }) end

function busy.preload_a_map() TerrainHelper.Instance:PreLoadScene("court", function() end) end

function busy.is_ready()
    for _, is_there in ipairs(loading) do
        if not is_there() then return false end
    end
    return true
end

function busy.clear()
    for i = #built, 1, -1 do built[i]() end
    built, loading = {}, {}
end

local function begin()
    Engine.SceneObject.Find("SceneRoot"):SetActive(false)
    camera.main.transform.position = Vector3.New(0, 5, -11)
    camera.main.transform:LookAt(Vector3.New(0, 1, 0))
    has_begun = true
end

function start()
    CommonConst.initLayers()
    camera.main = ImageEffectManager.GetMainCamera()
    figures.start()
    maps.tell = function(what)
        if what == "enter" then begin() end
    end
end

function OnCreateUiManager()
    hud.open(function() maps.go("island", Vector3.zero) end)
end

function update(seconds)
    veil.update(seconds)
    maps.update()
    figures.update(seconds)
    for _, counter in ipairs(busy.counts and counters or {}) do counter.text = tostring(Engine.Time.frame) end
end

function OnNetRecv() end
function Stop() end
