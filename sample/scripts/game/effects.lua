-- Effects of "bundles/effect" in the scene, by name, with all their details.
--
--     effects.play("hit", place)                         once
--     local ring = effects.loop("shrine_ring", place, function() end)     it has its object

local effects = {}

local function create(name, place, type, ready)
    local info = SceneFx.mSceneBuildInfo
    info:Reset()
    info.fxName, info.spawnPos, info.fxType, info.sucCallBack = name, place, type, ready
    info.hideFxStrategy = FxManager.FxHideStrategy.NotHide
    local effect = CSceneFxManager.GetInstance():CreateSceneFx()
    effect:Create(info)
    return effect
end

function effects.play(name, place) return create(name, place, SceneFx.SceneFxType.PlayOnceDestroy) end

function effects.loop(name, place, ready) return create(name, place, SceneFx.SceneFxType.PlayLoop, ready) end

-- So that it isn't late the first time.
function effects.keep_ready(name)
    FxManager.GetInstance():PreLoadCommonFxTemplate(name, nil, FxManager.FxWeight.DontDestroyOnLoad)
end

return effects
