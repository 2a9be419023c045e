-- The entities of the world map. Each field is one plain table, which the native systems read and write in place: they move the entities
-- along their paths, ask for the visuals of those that come into view, and place them. The formats are in framework/world/crowd/.
local newTable, Api = require "table.new", CS.LuaArrAccessAPI
local bor, band, bnot = bit.bor, bit.band, bit.bnot

local WANTED, LOADED, DIRTY, HUD, ATTACHED = 1, 2, 8, 16, 1024          -- of a state mask
local KEY = 100000                                     -- the first one, which all have until they die; their slot is their index
local LOADS_A_FRAME = 250

local crowd = {}
crowd.__index = crowd

-- A table of zeros and its accessor. It must keep its size, and somebody must hold it: pinning doesn't.
function crowd.pinned(size)
    if not Api.IsLuajit then
        Api.Init(true)
        Api.RegisterPinFunc(_G)
    end
    local numbers, access = newTable(size, 0), Api.CreateLuaShareAccess()
    for i = 1, size do numbers[i] = 0 end
    lua_safe_pin_bind(numbers, access)
    return numbers, access
end

-- `view.level` is the zoom, from 1 to 6.
function crowd.new(most, waypoints, view, parent)
    local self = setmetatable({count = 0, walkers = 0, seen = 0, parent = parent, looks = {}, visuals = {}, spare = {}, headings = {},
                               pathSize = 2 + 2 * waypoints, transforms = CS.TransformArray.New()}, crowd)
    local function pin(name, size)
        local numbers, access = crowd.pinned(size)
        self[name] = numbers
        return access
    end
    local positions, scales, masks = pin("positions", 3 * most), pin("scales", most), pin("masks", most)
    local parents, indexer, world = pin("parents", most), pin("indexer", most), CS.World.Instance

    world:GetOrCreateSystem(CS.LuaEntityMovementSystem):PinLuaTable(
        pin("nodes", most * self.pathSize), pin("records", most), positions, masks, indexer,
        function() self.moving[1], self.moving[2], self.moving[3], self.moving[4] = self.walkers, view.level, 1, 6 end,
        pin("moving", 4), pin("arrived", most + 1))
    world:GetOrCreateSystem(CS.LuaEntityCulling):PinLuaTable(
        positions, scales, pin("radii", most), pin("ranges", most), masks, parents, indexer,
        function() self.culling[1], self.culling[3], self.culling[4] = self.count, view.level, 1 end,
        pin("toLoad", LOADS_A_FRAME + 1), pin("toUnload", most + 1), pin("otherDetail", 1), pin("culling", 4))
    world:GetOrCreateSystem(CS.LuaEntityTransformUpdate):PinLuaTable(
        positions, masks, scales, pin("offsets", most), parents, indexer, self.transforms)
    return self
end

-- A look has a template, the levels `from` and `to` at which it is shown, and may have `hud`, `scale` and `text`.
function crowd:add(look, x, z, follows)
    local i = self.count + 1
    self.count, self.looks[i], self.indexer[i] = i, look, KEY + i
    self.positions[3 * i - 2], self.positions[3 * i] = x, z
    self.scales[i], self.radii[i], self.ranges[i] = look.scale or 1, 2, look.to * 10 + look.from
    self.masks[i] = bor(WANTED, DIRTY, look.hud and HUD or 0, follows and ATTACHED or 0)
    self.parents[i] = follows and self.indexer[follows] or 0
    self.transforms:Add(nil)
    return i
end

function crowd:resize(i, scale) self.scales[i], self.masks[i] = scale, bor(self.masks[i], DIRTY) end

-- Round and round: the last of the waypoints {time, x, z} is where the first is. It takes the place of the path before.
function crowd:patrol(i, waypoints)
    local nodes, record = self.nodes, (i - 1) * self.pathSize + 1
    assert(2 + 2 * #waypoints <= self.pathSize, "more waypoints than the crowd was made for")
    if nodes[record + 1] == 0 then                     -- its first one
        self.walkers = self.walkers + 1
        self.records[self.walkers] = record
    end
    nodes[record], nodes[record + 1] = self.indexer[i], #waypoints * 1e4 + 2
    for w, point in ipairs(waypoints) do
        nodes[record + 2 * w] = point[1]
        nodes[record + 2 * w + 1] = math.floor(point[3] * 1e4) * 1e8 + math.floor(point[2] * 1e4)
    end
    self:head(record)
end

-- On to the waypoint that is due next.
function crowd:head(record)
    local nodes, now = self.nodes, CS.Time.gameTime
    local last, w = math.floor(nodes[record + 1] / 1e4), 2
    local lap = nodes[record + 2 * last] - nodes[record + 2]
    local laps = math.floor((now - nodes[record + 2]) / lap)
    for k = 1, last do nodes[record + 2 * k] = nodes[record + 2 * k] + laps * lap end
    while w < last and nodes[record + 2 * w] < now do w = w + 1 end
    nodes[record + 1] = last * 1e4 + w

    local from, to, i = nodes[record + 2 * w - 1], nodes[record + 2 * w + 1], nodes[record] % KEY
    self.headings[i] = math.deg(math.atan2(to % 1e8 - from % 1e8, (to - from) / 1e8))
    self:turn(i)
end

function crowd:turn(i)
    if self.visuals[i] and self.headings[i] then self.visuals[i].localEulerAngles = CS.Vector3.New(0, self.headings[i], 0) end
end

function crowd:load(i)
    if band(self.masks[i], WANTED) == 0 then return end         -- it has died since it was listed
    local look = self.looks[i]
    self.spare[look.template] = self.spare[look.template] or {}
    local visual = table.remove(self.spare[look.template]) or look.template:Copy(self.parent).transform
    visual.object:SetActive(true)
    if look.text then visual:Find(look.textAt).object:GetComponent(CS.TextMesh).text = look.text end
    self.visuals[i], self.masks[i], self.seen = visual, bor(self.masks[i], LOADED, DIRTY), self.seen + 1
    self.transforms:Set(i - 1, visual)
    self:turn(i)
end

function crowd:unload(i)
    if not self.visuals[i] then return end
    self.visuals[i].object:SetActive(false)
    table.insert(self.spare[self.looks[i].template], self.visuals[i])
    self.visuals[i], self.masks[i], self.seen = nil, band(self.masks[i], bnot(LOADED)), self.seen - 1
    self.transforms:Set(i - 1, nil)
end

-- Once a frame: what the systems have listed in the last one.
function crowd:update()
    for k = 2, self.arrived[1] + 1 do self:head(self.records[self.arrived[k]]) end
    for k = 2, self.toUnload[1] + 1 do self:unload(self.toUnload[k]) end
    for k = 2, self.toLoad[1] + 1 do self:load(self.toLoad[k]) end
    self.arrived[1], self.toUnload[1], self.toLoad[1] = 0, 0, 0
end

return crowd
