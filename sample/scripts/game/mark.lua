-- A tap on the ground chimes, and sets a mark there.

local hints = require "ui/hints"

local mark = {
    on_set = {}, -- functions that get the point on the ground
}

local object, material
local set -- ends the hint

function mark.start() set = hints.add("Tap the [FFD173]ground[-] to walk there") end

function mark.arrive()
    if object then return end -- one for all maps
    object = Engine.SceneObject.Copy(SyncResLoader.LoadSceneObjectFromBundle("world/mark.kessab"))
    object.name = "Mark"
    object:KeepAcrossScenes()
    material = object:GetComponent(Engine.MeshRenderer).material
    material.shader = ShaderManager.GetInstance():FindShader("Sample/Mark")
    mark.hide()
end

function mark.leave() mark.hide() end

function mark.hide()
    if object then object:SetActive(false) end
end

function mark.tap(at)
    local input = InputEventManager.GetInstance()
    local point = input:GetHitTerrianPos(at)
    if not input:IsCanReach() then return false end
    soundManager.GetInstance():PlaySound("ui/chime", false, -1, -1)
    object.transform.position = point + Vector3.New(0, 0.03, 0)
    material:SetFloat("_SetAt", Engine.Shader.Time())
    object:SetActive(true)
    set()
    for _, listener in ipairs(mark.on_set) do listener(point) end
    return true
end

return mark
