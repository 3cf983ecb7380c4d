-- A game that tries what scripts are promised, one thing after the other, in the real client.

local function wait_for(ask)
    local answer
    ask(function(...) answer = { ... } end)
    while not answer do coroutine.yield() end
    return unpack(answer)
end

local function loading_screen()
    assert(UpdateRes.LoadTexture("logo").width == 480)
    assert(UpdateRes.LoadTexture("none") == nil and UpdateRes.LoadSceneObject("none") == nil)
    assert(UpdateRes.LoadSceneObject("sign") ~= UpdateRes.LoadSceneObject("sign"))
    assert(UpdateRes.ReadBundleTexture("back").width == 480)
    assert(UpdateRes.ReadBundleTexture("none") == nil and UpdateRes.ReadBundleTexture(nil) == nil)
    assert(UpdateRes.LoadTextureFromPng("misc/plain.png").width == 480)
    UpdateRes.popUpdateAlertView("title", "message", "yes", nil)
    assert(not pcall(UpdateRes.ForceUpdate), "the service has named no store")
    UpdateRes.UnloadRes()
    assert(UpdateRes.LoadTexture("logo") == nil)
    UpdateRes.LoadRes()
    assert(UpdateRes.LoadTexture("logo"))

    local panel = UILoadPanel.Instance
    assert(panel:ReadLoadingModuleString("error_code") ~= "")
    assert(panel:ReadLoadingModuleString("none", "mine") == "mine")
    panel:Destroy()
end

local function engine_classes()
    local watch = Diagnostics.Stopwatch.StartNew()
    coroutine.yield()
    watch:Stop()
    local counted = watch.milliseconds
    coroutine.yield()
    assert(counted > 0 and watch.milliseconds == counted and not watch.running)
    watch:Start()
    assert(watch.milliseconds >= counted and Diagnostics.Stopwatch().milliseconds == 0)

    local quality = Engine.QualitySettings
    quality.preset = 3
    quality.preset = quality.presetCount
    quality.preset = -1
    assert(quality.preset == 3 and quality.pixelLights == 4)

    assert(Engine.ScreenCapture.Save("photo.png") and not Engine.ScreenCapture.Save("no/such.png"))
    assert(io.open(Engine.Application.persistentFolder .. "/photo.png")):close()
    assert(Engine.ScreenCapture.ToTexture().height == Engine.Screen.height)
end

local function scenes()
    assert(Scenes.Scene.name == "start" and not Scenes.SceneLoader.Load("town"))
    assert(SyncResLoader.LoadBundle("town.kessab"))
    assert(wait_for(function(heard) Scenes.SceneLoader.LoadAsync("town", heard) end))
    local roots = {}
    for _, object in ipairs(Scenes.Scene.Roots()) do roots[object.name] = true end
    assert(Scenes.Scene.name == "town" and roots.Well and not roots.sign)
end

-- After the scene has changed.
local function host_answers()
    local sdk = PlatformSDK.GetInstance()
    local function login() return wait_for(function(heard) sdk:OpenLogin(heard) end) end
    sdk:nativeLoginCallback("kept")
    sdk:nativeLoginCallback(nil)
    assert(login() == "kept")
    assert(login() == "visitor")

    local status, text = wait_for(function(heard)
        local request = HttpManager.New()
        request:SetUrl(MobileTable.news_url)
        request:SetCallBackFunc(heard)
        request:AsyncHttpGetRequest()
    end)
    assert(status == 1 and text:find("island"), text)
end

local function callers_names()
    local names
    local function ResponseWrite() names = Util.GetStackTraceModelName() end
    local function buy() ResponseWrite() end
    buy()
    assert(names:find("buy%(%)$"), names)
end

local function update_while_playing()
    Util.m_Platform = "other"
    PlatformSDK.GetInstance():ReStartResourceUpdate()
    coroutine.yield()
    assert(reloaded and require "game/season")
end

local function reference()
    local described = {}
    setfenv(assert(loadfile(os.getenv("REFERENCE"))), described)()
    local function compare(promised, real, path)
        for key, value in pairs(promised) do
            local name = path .. key
            assert(type(real[key]) == type(value), name)
            if type(value) == "table" then compare(value, real[key], name .. ".") end
        end
    end
    compare(described, _G, "")

    local file = io.open(os.getenv("REFERENCE"))
    local text = file:read("*a")
    file:close()
    for _, lines in ipairs {
        "---@class Engine.Transform : Engine.Component\n",
        "---@field localPosition Vector3\n",
        "---@field running boolean # read only\n",
        "---@return number\n---@return number\nfunction UpdateRes.ScreenSize() end\n",
        "---@param name string\n---@param ready (fun(flag: boolean))?\n"
            .. "function Scenes.SceneLoader.LoadAsync(name, ready) end\n",
        "---@return Engine.SceneObject[]\nfunction Scenes.Scene.Roots() end\n",
    } do
        assert(text:find(lines, 1, true), lines)
    end
end

local steps = coroutine.create(function()
    for _, step in ipairs {
        loading_screen, engine_classes, scenes, host_answers, callers_names, reference,
        update_while_playing,
    } do
        step()
    end
    VLog.Log("all promises were kept")
end)

function update()
    local fine, fault = coroutine.resume(steps)
    if not fine then error(fault) end
    if coroutine.status(steps) == "dead" then Engine.Application.Quit() end
end

function OnNetRecv() end
