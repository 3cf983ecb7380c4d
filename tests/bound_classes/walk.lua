-- What the lines that call bound members use (see script_text.h). From C++ come `class(name)`,
-- `make(name)`, `ways_to_get(name)`, `living(name, number)`, `word(number)`, `touch(place)` and
-- `run_frame()`, which tells whether it has run one.

local SceneObject = class("SceneObject")

-- Only with a template and a root does a list have cells.
local function list_by(create, ...)
    local parent = new("SceneObject")
    parent.transform:SetParent(WDGTTools.CreateUI(false).transform, false)
    return create(parent, Vector2(200, 300), Vector2(200, 50), 20, 1, UIWidget.Create(parent).object,
        function() end, "", ...)
end

local function run_frames_until(holds)
    local deadline = os.time() + 10
    while not holds() and os.time() < deadline and run_frame() do end
end

-- Most of a model's members need its real object, which takes some frames to come.
local models = {}
local function hero()
    local look, ready = VisualPropertyInfo.New(), false
    look:setBoneAndAnim("hero_bone", "hero_anim")
    look:addPartElement("body", "hero_body", "hero_body_mat")
    look:addPartElement("hair", "hero_hair", "hero_hair_mat")
    local model = ModelDataManager.Instance:CreateModelData(1, 0, function() ready = true end, look)
    models[#models + 1] = model
    run_frames_until(function() return ready end)
    return model
end

-- What isn't registered refuses everything.
local function weather()
    local controller = class("WeatherController").GetInstance()
    controller:RegistRain("model/weather/weather_rainy.kessab")
    controller:RegistLightning("")
    run_frames_until(function() return controller:QueryWeatherInitStatus(1) == 1 end)
    return controller
end

-- How to get an object of a class that the walk can't find a way to, or only to a hollow one.
local recipes = {
    Transform = function() return new("SceneObject").transform end,
    Bundle = function()
        return Util.LoadBundleFile(Util.GetAssetPath("start.kessab"))
    end,
    Mesh = function()
        local mesh = class("Mesh").New()
        mesh.positions = { Vector3.zero, Vector3.up, Vector3.right }
        mesh:SetTriangles({ 0, 1, 2 }, 0)
        return mesh
    end,
    AudioClip = function() return class("AudioClip").New("clip", 800, 1, 8000) end,
    ModelData = hero,
    WeatherController = weather,
    AttachedFX = function()
        local info = class("AttachFxBuildInfo").New()
        info.PSName = "hit"
        return hero():AttachFx(info)
    end,
    SceneFx = function()
        local effect, info = class("CSceneFxManager").GetInstance():CreateSceneFx(), class("SceneFxBuildInfo").New()
        info.fxName = "hit"
        effect:Create(info)
        return effect
    end,
    MyAvatar = function()
        local avatars = class("AvatarManager").GetInstance()
        avatars:Clear()
        return avatars:CreateAvatar(hero(), 16, 16, 1, false)
    end,
    Font = function() return UILabel.Create(new("SceneObject")).trueTypeFont end,
    UIScrollViewContent = function()
        return list_by(class("UIScrollViewContent").CreateScrollView, false, false)
    end,
    UIScrollViewSystem = function() return list_by(class("UIScrollViewSystem").Create, 1, false) end,
    Shader = function() return class("Shader").Find("Unlit/Transparent Colored") end,
}

-- It would end the client.
rawset(class("Application"), "Quit", function() end)

ring = {}
ring[1], ring.x = ring, ring

local made, seeking = {}, {}

function destroy(object) pcall(SceneObject.DestroyNow, object) end

function component(name)
    local object = SceneObject.New(name)
    made[#made + 1] = object
    return object:AddComponent(class(name))
end

local known_way = {}

local function try(way)
    local done, got = pcall(way)
    if done and type(got) == "table" then got = got[1] end
    return done and got or nil
end

local function seek(name)
    if known_way[name] then return try(known_way[name]) end
    for _, text in ipairs(ways_to_get(name)) do
        local way = assert(loadstring("return " .. text))
        local got = try(way)
        if got then
            known_way[name] = way
            return got
        end
    end
end

-- An object or record of the class; nil when there is no way to one.
function new(name)
    if seeking[name] then return nil end
    seeking[name] = true
    local got = recipes[name] and try(recipes[name]) or seek(name)
    seeking[name] = nil
    if name == "SceneObject" then made[#made + 1] = got end
    return got
end

function gone(name)
    local object = name == "Shader" and make(name) or new(name)
    destroy(object)
    return object
end

-- What calls gave lately stays alive.
local kept, newest = {}, 0
function keep(...)
    for i = 1, select("#", ...) do
        newest = newest % 100 + 1
        kept[newest] = select(i, ...)
    end
end

function any(name, number) return living(name, number) or new(name) end

function tap(widget) touch(GameUIManager.instance.camera:WorldToScreen(widget.worldCenter)) end

function at_end_of(component, call)
    component.object:AddComponent(class("BehaviourHelper")):RigisterOnDestroy(call)
end

-- What `self` is or has of the class, for calls that bite their own tail.
function own(name)
    if name == "SceneObject" then return self.object or self end
    return self.object and try(function() return self.object:GetComponent(class(name)) end) or self
end

-- A vector or the like whose numbers are all the same.
function value(name, number)
    local function fill(fields)
        for key, field in pairs(fields) do
            fields[key] = type(field) == "table" and fill(field) or number
        end
        return fields
    end
    return fill(_G[name].New())
end

function destroy_what_was_made()
    for _, object in ipairs(made) do destroy(object) end
    for _, model in ipairs(models) do pcall(ModelData.Destroy, model) end
    made, models, self = {}, {}, nil
end
