-- The world hears a finger and the left mouse button: with the right one, testers turn the free camera.
--
--     input.onClick = left_button(function(at) ... end)

local OTHERS = { [-2] = true, [-3] = true } -- as the client numbers the right and the middle one

return function(listener)
    return function(...)
        if not OTHERS[UICamera.currentTouchID] then listener(...) end
    end
end
