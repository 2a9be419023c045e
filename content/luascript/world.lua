-- The world map: 5,000 soldiers march round forty provinces (crowd.lua has their arrays), castles and woods are points that are loaded
-- by the view, and in the middle baked knights fight.
local Crowd = require "crowd"
local Vector3 = CS.Vector3.New

local COLUMNS, ROWS, RADIUS, MARGIN = 5, 8, 30, 60                     -- of the provinces; the packed places can't be negative
local COMPANIES, SOLDIERS, ABREAST, SPEED = 5, 25, 3, 1.7              -- in a province; in a company
local DISTANCES = {40, 68, 105, 170, 290, 540}                         -- of the eye, at each level
local HOME = 18                                                        -- the province with the lists
local LANDS = {{"Meadow", "Tree", "House", "Tree"}, {"Woods", "Fir", "Fir", "Tree"}, {"Fields", "House", "Autumn", "Autumn"},
               {"Hills", "Peak", "Fir", "Fir"}}                        -- and what stands there
local FIRST, SECOND = {"Ash", "Elm", "Oak", "Fox", "Wolf", "Stone", "Mill", "Rose"}, {"ford", "dale", "wick", "moor", "holt"}
local BEASTS = {"Lions", "Hawks", "Bears", "Stags", "Boars"}
local SYSTEMS = {"LuaPointCloudProcessor", "LuaEntityMovementSystem", "LuaEntityCulling", "LuaEntityTransformUpdate", "SpriteMeshSytem",
                 "RenderMeshSystem", "ModelAnimatorSystem", "ModelMeshSystem"}

local function provinces(kit)
    local all = {}
    for i = 0, COLUMNS * ROWS - 1 do
        local column, row = i % COLUMNS, math.floor(i / COLUMNS)
        all[i + 1] = {x = MARGIN + (column + row % 2 / 2) * RADIUS * math.sqrt(3), z = MARGIN + row * RADIUS * 1.5,
                      name = FIRST[(i * 3) % #FIRST + 1] .. SECOND[column + 1], land = LANDS[(column * 3 + row * row + 2) % #LANDS + 1],
                      realm = kit:Find("Realm " .. (column + row % 2 > 2 and 1 or 0) + (row > 3 and 2 or 0))}
    end
    return all
end

-- ---- the armies ----------------------------------------------------------------------------------------------------------------

-- Gives the flags.
local function muster(crowd, province, kit)
    local realm, flags, side = province.realm, {}, RADIUS / SPEED
    local soldier = {template = realm:Find("Soldier").object, from = 1, to = 5}
    local flag = {template = realm:Find("Flag").object, from = 1, to = 6}
    for company = 1, COMPANIES do
        local start = CS.Time.gameTime + (company + math.random() * 0.4) * 6 * side / COMPANIES
        for k = 0, SOLDIERS - 1 do                                     -- the first one leads
            local rank, file = math.ceil(k / ABREAST), k == 0 and 0 or k % ABREAST - 1
            local radius, waypoints = RADIUS - 2.8 + file * 1.3, {}
            for corner = 0, 6 do
                local angle = corner * math.pi / 3
                waypoints[corner + 1] = {start + corner * side + rank * 1.4 / SPEED, province.x + radius * math.sin(angle),
                                         province.z + radius * math.cos(angle)}
            end
            local unit = crowd:add(soldier, 0, 0)
            crowd:patrol(unit, waypoints)
            if k == 0 then
                flags[company] = crowd:add(flag, 0, 0, unit)
                crowd:add({template = realm:Find("Tag").object, from = 1, to = 3, hud = true, text = BEASTS[company], textAt = "Plate/Text"},
                          0, 0, unit)
            end
        end
    end
    crowd:add({template = kit:Find("Name").object, from = 4, to = 5, hud = true, text = province.name, textAt = "Text"},
              province.x, province.z - 5)
    return flags
end

-- ---- the points: part 0 is the thing itself, part 1 what lies beside it and is seen only from near -----------------------------------

local function scatter(all, view, kit, land)
    local MOST, points, count, things, shown = 1000, {}, 0, {}, {}
    local function pin(name, size)
        local numbers, access = Crowd.pinned(size)
        points[name] = numbers
        return access
    end
    local function fill()
        local p, distance = points.parameters, DISTANCES[view.level]
        p[1], p[2], p[3], p[4] = count, view.level, view.x, view.z
        local function pair(share) return math.floor((distance * 0.95 + 10) * share) * 1e4 + math.floor((distance * 0.42 + 10) * share) end
        for i = 1, 6 do points.distances[i], points.distances[6 + i] = pair(1.2), pair(2 * (0.4 + i / 10)) end
    end
    local function listed()
        for k = 2, points.toUnload[1] + 1 do
            local i = points.toUnload[k]
            for _, part in pairs(shown[i]) do part:Destroy(0) end
            shown[i], points.loaded[i] = {}, 0
        end
        local at = 2
        for _ = 1, points.toLoad[1] do
            local i, parts = points.toLoad[at], points.toLoad[at + 1]
            for k = at + 2, at + 1 + parts do
                local part = points.toLoad[k]
                shown[i][part] = things[i][part + 1].object:Copy(land)
                shown[i][part].transform.position = Vector3(points.places[i] % 1e4, 0.3, math.floor(points.places[i] / 1e4))
                points.loaded[i] = points.loaded[i] + 2 ^ part
            end
            at = at + 2 + parts
        end
    end
    local cloud = CS.World.Instance:GetOrCreateSystem(CS.LuaPointCloudProcessor)
    cloud:PinLuaTable(pin("places", MOST), pin("radii", MOST), pin("types", MOST), pin("loaded", MOST), pin("partsAtLevel", 6),
                      pin("partsSpared", 6), pin("distances", 12), pin("parameters", 4), pin("toLoad", 1 + 16 * 4), pin("toUnload", 1 + 16 * 8),
                      fill, listed)
    for level = 1, 6 do points.partsAtLevel[level] = level <= 3 and 3 or 1 end
    points.partsSpared[2] = 2                                          -- in the outermost band

    local function add(x, z, size, thing)
        x, z = math.floor(x + 0.5), math.floor(z + 0.5)
        if cloud:CheckPointCollision(x, z, size / 2) then return end
        count = count + 1
        points.places[count], points.radii[count], points.types[count] = z * 1e4 + x, size * 1e4, 1
        things[count], shown[count] = {thing, kit:Find(count % 3 == 0 and "Stones" or "Flowers")}, {}
    end
    for i, province in ipairs(all) do
        if i ~= HOME then add(province.x, province.z, 11, province.realm:Find("Castle")) end
        for k = 1, i == HOME and 0 or 22 do
            local name, angle, away = province.land[k % 3 + 2], math.random() * 2 * math.pi, 9 + math.random() * 9
            add(province.x + math.sin(angle) * away, province.z + math.cos(angle) * away, name == "Peak" and 7 or 4, kit:Find(name))
        end
    end
end

-- ---- the lists: gives what goes on in each frame -----------------------------------------------------------------------------------

local function tournament(lists)
    local ROUND, FALLS, FADES, DEAD = 6, 3, 4, 2                       -- seconds; a state
    local duels, clock = {}, 0
    for i = 1, 3 do
        local function fighter(name) return lists:Find("Duel " .. i - 1 .. "/" .. name).object:GetComponent(CS.GpuAnimatorBehaviour) end
        duels[i] = {winner = fighter("Champion"), pace = 0.7 + i / 10, loser = fighter("Challenger"), down = true}
    end
    local function arrows(i) return lists:Find("Way " .. i .. "/Arrows").object:GetComponent(CS.SpriteRenderBehaviour) end
    local south, north = arrows(0), arrows(1)
    return function(seconds)
        clock = clock + seconds
        south.flipX, north.flipX = clock % ROUND < FALLS, clock % ROUND >= FALLS
        for i, duel in ipairs(duels) do
            local time = (clock + i * ROUND / 3) % ROUND
            if (time > FALLS) ~= duel.down then
                duel.down = time > FALLS
                duel.winner:SetAttackLoopInterval(true, duel.down and ROUND or duel.pace)      -- the last blow, and he waits
                duel.loser:SetAttackLoopInterval(not duel.down, 1.2)
                if duel.down then duel.loser:SetAnimatorState(DEAD) end
            end
            duel.loser:SetDissolve(math.min(1, math.max(1 - 2 * time, (time - FADES) / 1.5)))
        end
    end
end

-- ---- the screen ----------------------------------------------------------------------------------------------------------------

local function open(object)
    local root, world = object.transform, CS.World.Instance
    local function part(path, class) return root:Find(path).object:GetComponent(class) end
    local kit, land, camera, count = root:Find("Kit"), root:Find("Land"), part("Stage/Camera", CS.Camera), part("Canvas/Count/Text", CS.Text)
    local all, shadowDistance = provinces(kit), CS.QualitySettings.shadowDistance
    local view = {level = 3, x = all[HOME].x, z = all[HOME].z + 12, distance = DISTANCES[3]}

    -- The knights are awake by now and animate themselves; the soldiers will leave that to the last two systems.
    for _, name in ipairs(SYSTEMS) do world:GetOrCreateSystem(CS[name]) end
    math.randomseed(7)
    local crowd, flags = Crowd.new(#all * (COMPANIES * (SOLDIERS + 2) + 1), 7, view, root:Find("Crowd")), {}
    for _, province in ipairs(all) do
        kit:Find(province.land[1]).object:Copy(land).transform.position = Vector3(province.x, 0, province.z)
        for _, flag in ipairs(muster(crowd, province, kit)) do flags[#flags + 1] = flag end
    end
    scatter(all, view, kit, land)
    root:Find("Lists").position = Vector3(all[HOME].x, 0, all[HOME].z)
    local fight = tournament(root:Find("Lists"))

    local function zoom(by)
        print(("level %d showed %d of %d"):format(view.level, crowd.seen, crowd.count))
        view.level = math.max(1, math.min(#DISTANCES, view.level + by))
        for _, flag in ipairs(flags) do crowd:resize(flag, math.max(1, DISTANCES[view.level] / 180)) end
    end
    part("Canvas/Nearer", CS.Button).onClick:Add(function() zoom(-1) end)
    part("Canvas/Farther", CS.Button).onClick:Add(function() zoom(1) end)
    part("Canvas/Touch", CS.EventTrigger):Add(CS.PointerHook.Drag, function(finger)
        local function ground(place)
            local ray = camera:ScreenPointToRay(Vector3(place.x, place.y, 0))
            return ray:GetPoint(-ray.origin.y / ray.direction.y)
        end
        local moved = ground(finger.position) - ground(finger.position - finger.delta)
        view.x = math.max(MARGIN, math.min(all[#all].x, view.x - moved.x))
        view.z = math.max(MARGIN, math.min(all[#all].z, view.z - moved.z))
    end)

    local function update(seconds)
        view.distance = view.distance + (DISTANCES[view.level] - view.distance) * math.min(1, seconds * 8)
        camera.transform.position = Vector3(view.x, 0, view.z) - camera.transform.forward * view.distance
        camera.nearClipPlane, CS.QualitySettings.shadowDistance = view.distance / 5, view.distance * 1.9
        crowd:update()
        fight(seconds)
        count.text = ("%d march, %d loaded  ·  level %d"):format(crowd.walkers, crowd.seen, view.level)
    end
    update(0)

    local function leave()
        for _, name in ipairs(SYSTEMS) do world:RemoveSystem(world:GetOrCreateSystem(CS[name])) end
        CS.QualitySettings.shadowDistance = shadowDistance
        game.close()
    end
    part("Canvas/Back", CS.Button).onClick:Add(leave)
    return leave, update
end

return function() game.show("world/world.prefab", open) end
