-- The loading and update screen. The client runs this file from the installed package before any
-- other script of the game is there, and calls the global functions below:
--
--     OpenPlatformLoadingView()                    ...                   ClosePlatformLoadingView()
--
-- What is shown is kept in `LoadingView`. The first scene has a bar for it in front of the camera;
-- texts go into the log.

-- How the bar moves: hundredths of a second between two steps, and the longest step.
platform_update_setting = {
    platform_time_step = 0.1,
    platform_slider_step = 0.05,
}

LoadingView = {
    is_open = false,
    process = 0, -- how full the bar is, from 0 to 1
    texts = {}, -- by place: "top", "update", "error" and "box"
    question = nil, -- bytes that the player is asked to download over mobile data
    alert = nil, -- "optional" or "forced": a newer application is to be had
}

local bar -- the object in the scene

local function draw_bar()
    if not bar then return end
    UpdateRes.SetTransformLocalScale(bar.transform:Find("Fill"), LoadingView.process, 1, 1)
end

local function log(text)
    local write = VLog and VLog.Log or print
    write("loading screen: " .. text)
end

local function show(place, text)
    if text == "" then text = nil end
    if LoadingView.texts[place] == text then return end
    LoadingView.texts[place] = text
    -- The progress line changes with every frame.
    if text and place ~= "update" then log(text) end
end

function OpenPlatformLoadingView()
    LoadingView.is_open = true
    bar = bar or Engine.SceneObject.Find("/Main Camera/Loading Bar")
    if bar then bar:SetActive(true) end
    draw_bar()
end

function ClosePlatformLoadingView()
    if bar then bar:SetActive(false) end
    LoadingView.is_open = false
    LoadingView.texts = {}
    LoadingView.question = nil
end

function SetPlatformProcess(process)
    LoadingView.process = process
    draw_bar()
end

function ResetPlatformProcessbar()
    SetPlatformProcess(0)
end

function ShowPlatformTopTips(text) show("top", text) end
function ShowPlatformUpdateTips(text) show("update", text) end
function ShowPlatformErrTips(text) show("error", text) end
function ShowPlatformSimpleTipsPanel(text) show("box", text) end
function ClosePlatformSimpletipsPanel() show("box", nil) end

-- The player's answer goes to `AnswerConfirmUpdate`.
function ShowConfirmUpdateButton(is_shown, size)
    LoadingView.question = is_shown and size or nil
    if is_shown then log(string.format("download %.1f MB over mobile data?", size / 2 ^ 20)) end
end

function AnswerConfirmUpdate(sure)
    LoadingView.question = nil
    UpdateRes.Confirm(sure)
end

function popPlatformUpdateAlertView(is_forced)
    LoadingView.alert = is_forced and "forced" or "optional"
    log("there is a newer application")
end

function ShowPlatformForceUpdateButton(is_shown, is_forced)
    LoadingView.alert = is_shown and (is_forced and "forced" or "optional") or nil
end
