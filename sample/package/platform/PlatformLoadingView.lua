-- The loading and update screen. The client runs this file from the installed package before any
-- other script of the game is there, and calls the global functions below:
--
--     OpenPlatformLoadingView()                    ...                   ClosePlatformLoadingView()
--
-- They change `LoadingView`, and `draw` makes the layout show that. The layout is
-- "loading.object.json" in "android/PlatformBundle.kessab/": with only a few classes and no
-- vectors, this script couldn't build one.

-- How the bar moves: hundredths of a second between two steps, and the longest step.
platform_update_setting = {
    platform_time_step = 0.1,
    platform_slider_step = 0.05,
}

LoadingView = {
    process = 0, -- how full the bar is, from 0 to 1
    texts = {}, -- by place: "top", "update", "error" and "box"
    question = nil, -- bytes that the player is asked to download over mobile data
    alert = nil, -- "optional" or "forced": a newer application is to be had
    choice = nil, -- of the game's scripts: { message, yes, no, answer }
}

local view = LoadingView
local parts -- the layout's objects by name, while it shows

local function text(key)
    local texts = LoadingModule[application_default_language] or LoadingModule[default_language]
    return texts[key]
end

local function log(line)
    local write = VLog and VLog.Log or print
    write("loading screen: " .. line)
end

-- What the dialog says now, and its two buttons; nothing while it is away.
local function dialog()
    if view.choice then
        local choice = view.choice
        return text(choice.message), text(choice.yes), choice.no and text(choice.no)
    elseif view.alert then
        local forced = view.alert == "forced"
        return text(forced and "force_update" or "newer_application"), text("update"),
            not forced and text("later")
    elseif view.question then
        local size = string.format("[FFD98C]%.1f MB[-]", view.question / 2 ^ 20)
        return text("confirm_update_tips") .. "\n" .. size, text("download"), text("cancel")
    end
end

-- What has failed, if something has. It begins anew once there is a network, and some time after whatever
-- an outage may have caused; in any case when the player comes back to the game.
local function failure()
    local texts = view.texts
    local line = texts.error or texts.top == text("cancel_update_error") and texts.top
    if not line then return end
    local goes_on = line:find(text("wifi_error"), 1, true)
    return "[FF9C8A]" .. line .. (goes_on and "" or "[-]\n" .. text("come_back"))
end

local function draw()
    if not parts then return end
    local function write(name, line) parts[name]:GetComponent(UILabel).text = line or "" end

    parts.Bar:GetComponent(UISlider).value = view.process
    write("Percent", string.format("%d %%", view.process * 100 + 0.5))
    write("update", view.texts.update)
    write("top", failure() or view.texts.box or view.texts.top)

    local message, yes, no = dialog()
    parts.Dialog:SetActive(message ~= nil)
    parts.top:SetActive(message == nil)
    if not message then return end
    write("Message", message)
    write("YesText", yes)
    write("NoText", no)
    parts.No:SetActive(no and true or false)
    local _, y = UpdateRes.GetTransformLocalPos(parts.Yes.transform)
    UpdateRes.SetTransformLocalPos(parts.Yes.transform, no and 150 or 0, y, 0)
end

local function set(field, value)
    view[field] = value
    draw()
end

local function answer(yes)
    if view.choice then
        local choice = view.choice
        set("choice", nil)
        choice.answer(yes)
    elseif view.alert then
        if yes then UpdateRes.ForceUpdate() end
        if view.alert == "optional" then set("alert", nil) end
    else
        set("question", nil)
        UpdateRes.Confirm(yes)
    end
end

local function show(place, line)
    if line == "" then line = nil end
    if view.texts[place] == line then return end
    view.texts[place] = line
    draw()
    -- The progress line changes with every frame.
    if line and place ~= "update" then log(line) end
end

local function take_parts(transform, layer)
    parts[transform.name] = transform.object
    transform.object.layer = layer
    for i = 0, transform.childCount - 1 do
        take_parts(transform:Child(i), layer)
    end
end

-- Without a window of ours, the phone's own dialog tells of a newer application.
local function leave_alert_to_phone()
    local message, yes, no = dialog()
    UpdateRes.popUpdateAlertView(text("title"), message, yes, no or "")
    view.alert = nil
end

function OpenPlatformLoadingView()
    view.process = 0
    local layout = UpdateRes and UpdateRes.LoadSceneObject("loading")
    if not layout then return end -- the update needs no picture
    parts = {}
    take_parts(layout.transform, UpdateRes.root.layer)
    layout.transform:SetParent(UpdateRes.root.transform, false)
    parts.layout = layout
    parts.Title:GetComponent(UILabel).text = "[b]" .. text("title")
    UIEventListener.Get(parts.Yes).on_click = function() answer(true) end
    UIEventListener.Get(parts.No).on_click = function() answer(false) end
    layout:SetActive(true)
    draw()
end

function ClosePlatformLoadingView()
    view.texts, view.question = {}, nil
    if not parts then return end
    if view.alert then leave_alert_to_phone() end
    Engine.SceneObject.Destroy(parts.layout)
    parts = nil
end

function SetPlatformProcess(process) set("process", process) end
function ResetPlatformProcessbar() set("process", 0) end

function ShowPlatformTopTips(line) show("top", line) end
function ShowPlatformUpdateTips(line) show("update", line) end
function ShowPlatformErrTips(line) show("error", line) end
function ShowPlatformSimpleTipsPanel(line) show("box", line) end
function ClosePlatformSimpletipsPanel() show("box", nil) end

function ShowConfirmUpdateButton(is_shown, size)
    set("question", is_shown and size or nil)
    if is_shown then log(string.format("download %.1f MB over mobile data?", size / 2 ^ 20)) end
end

function ShowPlatformForceUpdateButton(is_shown, is_forced)
    set("alert", is_shown and (is_forced and "forced" or "optional") or nil)
end

-- For the game's scripts, while this screen shows: lets the player choose between two texts of
-- "misc/loading.lua", or agree to the first. `answer` hears whether it was that.
function AskOnPlatformView(message, yes, no, answer)
    log(text(message))
    set("choice", { message = message, yes = yes, no = no, answer = answer })
end

function popPlatformUpdateAlertView(is_forced)
    log("there is a newer application")
    ShowPlatformForceUpdateButton(true, is_forced)
    if UpdateRes and not parts then leave_alert_to_phone() end
end
