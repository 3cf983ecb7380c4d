-- The value types that scripts and the client exchange, and the traceback of error messages. The
-- client runs this file before any other script.
--
--     local v = Vector3.New(1, 2, 3)          a value is a table of its fields, changed in place
--     v = (v + Vector3.up) * 2                operators and functions give new values
--     v:Normalize()                           verbs change the value that they are called on
--
-- Every type has New, with 0 (or the type's plain value) for what is left out, and Clone, and its
-- name in the field `class`. Space: x right, y up, z forward, left-handed; angles are degrees, and
-- Euler angles turn about z, then x, then y.

local setmetatable, tostring, type = setmetatable, tostring, type
local acos, asin, atan2, cos, sin = math.acos, math.asin, math.atan2, math.cos, math.sin
local abs, max, min, sqrt = math.abs, math.max, math.min, math.sqrt
local format = string.format

local TO_RADIANS = math.pi / 180
local TO_DEGREES = 180 / math.pi
local TINY = 1e-10 -- squared lengths below this have no direction

function traceback(message)
    return debug.traceback(message, 2)
end

-- `UIHelper.PrintLuaStack` writes with it.
function loginfo(text)
    VLog.Log("{0}", text)
end

local function clamp(value, low, high)
    return max(low, min(high, value))
end

-- A value type. `constants` are made anew each time, so that nobody can change them for others.
local function value_type(name, constants)
    local t = { class = name }
    t.__index = t
    return setmetatable(t, {
        __call = function(_, ...) return t.New(...) end,
        __index = function(_, key)
            local make = constants and constants[key]
            return make and make()
        end,
    })
end

-- Adds what all types that are nothing but numbers have in common.
local function add_arithmetic(t, fields)
    local function build(head, each, separator)
        local parts = {}
        for i, field in ipairs(fields) do parts[i] = each:gsub("%$", field) end
        local text = head:gsub("%$", function() return table.concat(parts, separator) end)
        return assert(loadstring("local New, sqrt, type = ... return " .. text, "=" .. t.class))(
            t.New, sqrt, type)
    end
    t.__add = build("function(a, b) return New($) end", "a.$ + b.$", ", ")
    t.__sub = build("function(a, b) return New($) end", "a.$ - b.$", ", ")
    t.__unm = build("function(a) return New($) end", "-a.$", ", ")
    t.__div = build("function(a, d) return New($) end", "a.$ / d", ", ")
    t.__eq = build("function(a, b) return $ end", "a.$ == b.$", " and ")
    local scaled = build("function(a, k) return New($) end", "a.$ * k", ", ")
    local product = build("function(a, b) return New($) end", "a.$ * b.$", ", ")
    t.__mul = function(a, b)
        if type(b) == "number" then return scaled(a, b) end
        if type(a) == "number" then return scaled(b, a) end
        return product(a, b)
    end
    t.Clone = build("function(a) return New($) end", "a.$", ", ")
    t.Get = build("function(a) return $ end", "a.$", ", ")
    t.Dot = build("function(a, b) return $ end", "a.$ * b.$", " + ")
    t.LerpUnclamped = build("function(a, b, k) return New($) end", "a.$ + (b.$ - a.$) * k", ", ")
    t.Lerp = function(a, b, k) return t.LerpUnclamped(a, b, clamp(k, 0, 1)) end
    t.__tostring = build("function(a) return '(' .. $ .. ')' end",
        "('%.3f'):format(a.$)", " .. ', ' .. ")
end

-- What vectors of any width have in common.
local function add_length(t)
    function t.SqrMagnitude(a) return t.Dot(a, a) end

    function t.Magnitude(a) return sqrt(t.Dot(a, a)) end

    function t.Distance(a, b) return t.Magnitude(a - b) end

    function t.Normalized(a)
        local square = t.Dot(a, a)
        if square < TINY then return t.New() end
        return a / sqrt(square)
    end

    function t.ClampMagnitude(a, length)
        if t.Dot(a, a) <= length * length then return t.Clone(a) end
        return t.Normalized(a) * length
    end

    -- From `a` toward `b`, by at most `step`.
    function t.MoveTowards(a, b, step)
        local way = b - a
        local distance = t.Magnitude(way)
        if distance <= step or distance == 0 then return t.Clone(b) end
        return a + way * (step / distance)
    end
end

-- Vector2 ---------------------------------------------------------------------------------------

---@class Vector2
---@field x number
---@field y number
Vector2 = value_type("Vector2", {
    zero = function() return Vector2.New(0, 0) end,
    one = function() return Vector2.New(1, 1) end,
    up = function() return Vector2.New(0, 1) end,
    down = function() return Vector2.New(0, -1) end,
    left = function() return Vector2.New(-1, 0) end,
    right = function() return Vector2.New(1, 0) end,
})

function Vector2.New(x, y)
    return setmetatable({ x = x or 0, y = y or 0 }, Vector2)
end

add_arithmetic(Vector2, { "x", "y" })
add_length(Vector2)

function Vector2:Set(x, y)
    self.x, self.y = x or 0, y or 0
    return self
end

function Vector2:Normalize()
    return self:Set(self:Normalized():Get())
end

function Vector2.Angle(a, b)
    local square = a:SqrMagnitude() * b:SqrMagnitude()
    if square < TINY * TINY then return 0 end
    return acos(clamp(a:Dot(b) / sqrt(square), -1, 1)) * TO_DEGREES
end

-- Vector3 ---------------------------------------------------------------------------------------

---@class Vector3
---@field x number
---@field y number
---@field z number
Vector3 = value_type("Vector3", {
    zero = function() return Vector3.New(0, 0, 0) end,
    one = function() return Vector3.New(1, 1, 1) end,
    up = function() return Vector3.New(0, 1, 0) end,
    down = function() return Vector3.New(0, -1, 0) end,
    left = function() return Vector3.New(-1, 0, 0) end,
    right = function() return Vector3.New(1, 0, 0) end,
    forward = function() return Vector3.New(0, 0, 1) end,
    back = function() return Vector3.New(0, 0, -1) end,
})

function Vector3.New(x, y, z)
    return setmetatable({ x = x or 0, y = y or 0, z = z or 0 }, Vector3)
end

add_arithmetic(Vector3, { "x", "y", "z" })
add_length(Vector3)

function Vector3:Set(x, y, z)
    self.x, self.y, self.z = x or 0, y or 0, z or 0
    return self
end

function Vector3:Normalize()
    return self:Set(self:Normalized():Get())
end

function Vector3.Cross(a, b)
    return Vector3.New(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x)
end

Vector3.Angle = Vector2.Angle

-- The angle from `a` to `b`, positive when it turns clockwise as seen along `axis` from its tip.
function Vector3.SignedAngle(a, b, axis)
    local angle = a:Angle(b)
    return a:Cross(b):Dot(axis) < 0 and -angle or angle
end

function Vector3.Project(a, onto)
    local square = onto:SqrMagnitude()
    if square < TINY then return Vector3.New() end
    return onto * (a:Dot(onto) / square)
end

function Vector3.ProjectOnPlane(a, normal)
    return a - a:Project(normal)
end

function Vector3.Reflect(a, normal)
    return a - normal * (2 * a:Dot(normal))
end

function Vector3.Min(a, b)
    return Vector3.New(min(a.x, b.x), min(a.y, b.y), min(a.z, b.z))
end

function Vector3.Max(a, b)
    return Vector3.New(max(a.x, b.x), max(a.y, b.y), max(a.z, b.z))
end

-- Vector4 ---------------------------------------------------------------------------------------

---@class Vector4
---@field x number
---@field y number
---@field z number
---@field w number
Vector4 = value_type("Vector4", {
    zero = function() return Vector4.New(0, 0, 0, 0) end,
    one = function() return Vector4.New(1, 1, 1, 1) end,
})

function Vector4.New(x, y, z, w)
    return setmetatable({ x = x or 0, y = y or 0, z = z or 0, w = w or 0 }, Vector4)
end

add_arithmetic(Vector4, { "x", "y", "z", "w" })
add_length(Vector4)

function Vector4:Set(x, y, z, w)
    self.x, self.y, self.z, self.w = x or 0, y or 0, z or 0, w or 0
    return self
end

-- Quaternion: a rotation. `q * v` turns a vector, `a * b` turns by b first ------------------------

---@class Quaternion
---@field x number
---@field y number
---@field z number
---@field w number
Quaternion = value_type("Quaternion", {
    identity = function() return Quaternion.New(0, 0, 0, 1) end,
})

function Quaternion.New(x, y, z, w)
    return setmetatable({ x = x or 0, y = y or 0, z = z or 0, w = w or 1 }, Quaternion)
end

function Quaternion:Clone() return Quaternion.New(self.x, self.y, self.z, self.w) end

function Quaternion:Get() return self.x, self.y, self.z, self.w end

function Quaternion:Set(x, y, z, w)
    self.x, self.y, self.z, self.w = x or 0, y or 0, z or 0, w or 1
    return self
end

function Quaternion.__eq(a, b)
    return a.x == b.x and a.y == b.y and a.z == b.z and a.w == b.w
end

function Quaternion:__tostring()
    return format("(%.3f, %.3f, %.3f, %.3f)", self.x, self.y, self.z, self.w)
end

function Quaternion.__mul(a, b)
    if b.w then
        return Quaternion.New(
            a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y,
            a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
            a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x,
            a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
    end
    -- v + 2w(q x v) + 2q x (q x v)
    local tx = 2 * (a.y * b.z - a.z * b.y)
    local ty = 2 * (a.z * b.x - a.x * b.z)
    local tz = 2 * (a.x * b.y - a.y * b.x)
    return Vector3.New(
        b.x + a.w * tx + a.y * tz - a.z * ty,
        b.y + a.w * ty + a.z * tx - a.x * tz,
        b.z + a.w * tz + a.x * ty - a.y * tx)
end

function Quaternion.Dot(a, b)
    return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w
end

function Quaternion:Normalize()
    local length = sqrt(self:Dot(self))
    if length * length < TINY then return self:Set(0, 0, 0, 1) end
    return self:Set(self.x / length, self.y / length, self.z / length, self.w / length)
end

function Quaternion:Inverse()
    local square = self:Dot(self)
    return Quaternion.New(-self.x / square, -self.y / square, -self.z / square, self.w / square)
end

-- From degrees about x, y and z, or from a vector of them.
function Quaternion.Euler(x, y, z)
    if type(x) == "table" then x, y, z = x.x, x.y, x.z end
    local half = TO_RADIANS / 2
    local sx, cx = sin((x or 0) * half), cos((x or 0) * half)
    local sy, cy = sin((y or 0) * half), cos((y or 0) * half)
    local sz, cz = sin((z or 0) * half), cos((z or 0) * half)
    return Quaternion.New(
        cy * sx * cz + sy * cx * sz,
        sy * cx * cz - cy * sx * sz,
        cy * cx * sz - sy * sx * cz,
        cy * cx * cz + sy * sx * sz)
end

-- The angles that give this rotation, each from 0 up to 360.
function Quaternion:ToEuler()
    local x, y, z, w = self.x, self.y, self.z, self.w
    local pitch = asin(clamp(2 * (w * x - y * z), -1, 1))
    local yaw, roll
    if abs(2 * (w * x - y * z)) > 0.999999 then -- straight up or down: only one turn is left
        yaw, roll = atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z)), 0
    else
        yaw = atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y))
        roll = atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z))
    end
    -- The second remainder is for what the first one rounds up to 360.
    return Vector3.New(pitch * TO_DEGREES % 360 % 360, yaw * TO_DEGREES % 360 % 360,
        roll * TO_DEGREES % 360 % 360)
end

function Quaternion.AngleAxis(angle, axis)
    axis = axis:Normalized() * sin(angle * TO_RADIANS / 2)
    return Quaternion.New(axis.x, axis.y, axis.z, cos(angle * TO_RADIANS / 2))
end

-- The shortest turn from one direction to another.
function Quaternion.FromToRotation(from, to)
    from, to = from:Normalized(), to:Normalized()
    local dot = from:Dot(to)
    if dot < -0.999999 then -- opposite: half a turn about anything across
        local axis = Vector3.right:Cross(from)
        if axis:SqrMagnitude() < 1e-6 then axis = Vector3.up:Cross(from) end
        return Quaternion.AngleAxis(180, axis)
    end
    local axis = from:Cross(to)
    return Quaternion.New(axis.x, axis.y, axis.z, 1 + dot):Normalize()
end

-- Turns forward into `forward`, with its up as near to `up` as it can be.
function Quaternion.LookRotation(forward, up)
    forward = forward:Normalized()
    if forward:SqrMagnitude() == 0 then return Quaternion.identity end
    local right = (up or Vector3.up):Cross(forward)
    if right:SqrMagnitude() < TINY then
        right = (abs(forward.y) < 0.9 and Vector3.up or Vector3.forward):Cross(forward)
    end
    right:Normalize()
    local above = forward:Cross(right)
    -- The rotation whose columns are right, above and forward.
    local trace = right.x + above.y + forward.z
    if trace > 0 then
        local s = 2 * sqrt(trace + 1)
        return Quaternion.New((above.z - forward.y) / s, (forward.x - right.z) / s,
            (right.y - above.x) / s, s / 4)
    elseif right.x >= above.y and right.x >= forward.z then
        local s = 2 * sqrt(1 + right.x - above.y - forward.z)
        return Quaternion.New(s / 4, (right.y + above.x) / s, (right.z + forward.x) / s,
            (above.z - forward.y) / s)
    elseif above.y >= forward.z then
        local s = 2 * sqrt(1 + above.y - right.x - forward.z)
        return Quaternion.New((right.y + above.x) / s, s / 4, (above.z + forward.y) / s,
            (forward.x - right.z) / s)
    end
    local s = 2 * sqrt(1 + forward.z - right.x - above.y)
    return Quaternion.New((right.z + forward.x) / s, (above.z + forward.y) / s, s / 4,
        (right.y - above.x) / s)
end

function Quaternion.Angle(a, b)
    return 2 * acos(min(abs(a:Dot(b)), 1)) * TO_DEGREES
end

function Quaternion.Slerp(a, b, k)
    k = clamp(k, 0, 1)
    local dot = a:Dot(b)
    local side = dot < 0 and -1 or 1 -- the shorter way round
    dot = abs(dot)
    local from, to = 1 - k, k
    if dot < 0.9995 then
        local angle = acos(dot)
        from, to = sin((1 - k) * angle) / sin(angle), sin(k * angle) / sin(angle)
    end
    to = to * side
    return Quaternion.New(a.x * from + b.x * to, a.y * from + b.y * to, a.z * from + b.z * to,
        a.w * from + b.w * to):Normalize()
end

-- From `a` toward `b`, by at most `step` degrees.
function Quaternion.RotateTowards(a, b, step)
    local angle = a:Angle(b)
    if angle <= step or angle == 0 then return b:Clone() end
    return a:Slerp(b, step / angle)
end

-- Color -----------------------------------------------------------------------------------------

local function color(r, g, b, a)
    return function() return Color.New(r, g, b, a) end
end

---@class Color
---@field r number
---@field g number
---@field b number
---@field a number
Color = value_type("Color", {
    black = color(0, 0, 0, 1),
    blue = color(0, 0, 1, 1),
    clear = color(0, 0, 0, 0),
    gray = color(0.5, 0.5, 0.5, 1),
    green = color(0, 1, 0, 1),
    red = color(1, 0, 0, 1),
    white = color(1, 1, 1, 1),
    yellow = color(1, 1, 0, 1),
})

function Color.New(r, g, b, a)
    return setmetatable({ r = r or 0, g = g or 0, b = b or 0, a = a or 1 }, Color)
end

add_arithmetic(Color, { "r", "g", "b", "a" })

function Color:Set(r, g, b, a)
    self.r, self.g, self.b, self.a = r or 0, g or 0, b or 0, a or 1
    return self
end

-- Ray, Bounds, Plane ------------------------------------------------------------------------------

---@class Ray
---@field origin Vector3
---@field direction Vector3
Ray = value_type("Ray")

function Ray.New(origin, direction)
    return setmetatable({
        origin = origin or Vector3.New(),
        direction = direction and direction:Normalized() or Vector3.forward,
    }, Ray)
end

function Ray:Clone() return Ray.New(self.origin:Clone(), self.direction) end

function Ray:GetPoint(distance) return self.origin + self.direction * distance end

function Ray:__tostring()
    return "(origin " .. tostring(self.origin) .. ", direction " .. tostring(self.direction) .. ")"
end

-- A box along the axes, kept as its middle and half its size.
---@class Bounds
---@field center Vector3
---@field extents Vector3
Bounds = value_type("Bounds")

function Bounds.New(center, size)
    return setmetatable({
        center = center or Vector3.New(),
        extents = size and size * 0.5 or Vector3.New(),
    }, Bounds)
end

function Bounds:Clone() return Bounds.New(self.center:Clone(), self:Size()) end

function Bounds:Min() return self.center - self.extents end

function Bounds:Max() return self.center + self.extents end

function Bounds:Size() return self.extents * 2 end

function Bounds:SetMinMax(low, high)
    self.extents = (high - low) * 0.5
    self.center = low + self.extents
    return self
end

-- Grows to hold a point or another box.
function Bounds:Encapsulate(other)
    local low, high = other, other
    if other.center then low, high = other:Min(), other:Max() end
    return self:SetMinMax(self:Min():Min(low), self:Max():Max(high))
end

function Bounds:Expand(size)
    self.extents = self.extents + Vector3.one * (size / 2)
    return self
end

function Bounds:ClosestPoint(point)
    return point:Max(self:Min()):Min(self:Max())
end

function Bounds:SqrDistance(point)
    return (point - self:ClosestPoint(point)):SqrMagnitude()
end

function Bounds:Contains(point)
    return self:SqrDistance(point) == 0
end

function Bounds:Intersects(other)
    local way, reach = self.center - other.center, self.extents + other.extents
    return abs(way.x) <= reach.x and abs(way.y) <= reach.y and abs(way.z) <= reach.z
end

-- Whether the ray meets the box, and how far from its origin (0 from inside).
function Bounds:IntersectRay(ray)
    local near, far = 0, math.huge
    local low, high = self:Min(), self:Max()
    for _, axis in ipairs { "x", "y", "z" } do
        local origin, direction = ray.origin[axis], ray.direction[axis]
        if direction == 0 then
            if origin < low[axis] or origin > high[axis] then return false end
        else
            local a, b = (low[axis] - origin) / direction, (high[axis] - origin) / direction
            near, far = max(near, min(a, b)), min(far, max(a, b))
        end
    end
    if near > far then return false end
    return true, near
end

function Bounds:__tostring()
    return "(center " .. tostring(self.center) .. ", extents " .. tostring(self.extents) .. ")"
end

-- The points p with normal:Dot(p) + distance == 0.
---@class Plane
---@field normal Vector3
---@field distance number
Plane = value_type("Plane")

function Plane.New(normal, distance)
    return setmetatable({
        normal = normal and normal:Normalized() or Vector3.up,
        distance = distance or 0,
    }, Plane)
end

function Plane.Through(point, normal)
    local plane = Plane.New(normal)
    plane.distance = -plane.normal:Dot(point)
    return plane
end

function Plane:Clone() return Plane.New(self.normal, self.distance) end

function Plane:GetDistanceToPoint(point) return self.normal:Dot(point) + self.distance end

function Plane:GetSide(point) return self:GetDistanceToPoint(point) > 0 end

function Plane:ClosestPoint(point) return point - self.normal * self:GetDistanceToPoint(point) end

-- Whether the ray meets the plane, and how far from its origin.
function Plane:Raycast(ray)
    local speed = self.normal:Dot(ray.direction)
    if abs(speed) < 1e-6 then return false end
    local distance = -self:GetDistanceToPoint(ray.origin) / speed
    if distance < 0 then return false end
    return true, distance
end

-- LayerMask: a set of layers, numbered 0 to 31. The engine's functions take its `value` -----------

local bor, band, bnot, lshift = bit.bor, bit.band, bit.bnot, bit.lshift

LayerMask = value_type("LayerMask")

function LayerMask.New(value)
    return setmetatable({ value = value or 0 }, LayerMask)
end

function LayerMask.Of(...)
    return LayerMask.New():Add(...)
end

-- By the engine's names for them; those that it doesn't know are left out.
function LayerMask.Named(...)
    local mask = LayerMask.New()
    for _, name in ipairs { ... } do
        local layer = Engine.Layers.Find(name)
        if layer >= 0 then mask:Add(layer) end
    end
    return mask
end

function LayerMask:Clone() return LayerMask.New(self.value) end

function LayerMask:Add(...)
    for _, layer in ipairs { ... } do self.value = bor(self.value, lshift(1, layer)) end
    return self
end

function LayerMask:Remove(...)
    for _, layer in ipairs { ... } do self.value = band(self.value, bnot(lshift(1, layer))) end
    return self
end

function LayerMask:Contains(layer) return band(self.value, lshift(1, layer)) ~= 0 end

function LayerMask.__eq(a, b) return a.value == b.value end

-- Touch: one finger on the screen, in pixels from the bottom left -------------------------------

---@class Touch
---@field finger integer
---@field phase integer
---@field position Vector2
---@field moved Vector2
---@field taps integer
---@field pressure number
Touch = value_type("Touch")
Touch.Phase = { Began = 0, Moved = 1, Stationary = 2, Ended = 3, Canceled = 4 }

-- `moved` is the way since the last frame.
function Touch.New(finger, phase, position, moved, taps, pressure)
    return setmetatable({
        finger = finger or 0,
        phase = phase or Touch.Phase.Began,
        position = position or Vector2.New(),
        moved = moved or Vector2.New(),
        taps = taps or 1,
        pressure = pressure or 1,
    }, Touch)
end

function Touch:Clone()
    return Touch.New(self.finger, self.phase, self.position:Clone(), self.moved:Clone(), self.taps,
        self.pressure)
end
