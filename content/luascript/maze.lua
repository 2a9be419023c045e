-- A board for the maze module: tap a cell, and the piece walks there. It stops before a chest or a blob, which are events, and on a coin,
-- which is one that happens by itself.
local Game = CS.Dravo.Game
local Vector2, Vector3, Color = CS.Vector2.New, CS.Vector3.New, CS.Color.New

local PLAN = {"###########",
              "#c..#..b.g#",
              "###.#.#####",
              "#o..#....o#",
              "#.#####.#.#",
              "#...b...#c#",
              "###.#.#####",
              "#c#.#.....#",
              "#.#.#####.#",
              "#...o.#...#",
              "#.###.#.###",
              "#.#.....#o#",
              "#.#.###.#.#",
              "#o#..s#...#",
              "###########"}
local THINGS, EVENTS = {["#"] = "Hedge", c = "Chest", b = "Blob", o = "Coin", g = "Goal"}, {c = 1, b = 2}
local LIGHT, DARK, WALKED, BARRED = Color(1, 0.95, 0.82, 1), Color(0.98, 0.89, 0.71, 1), Color(0.45, 0.8, 1, 1), Color(1, 0.6, 0.58, 1)
local SPEED = 5                                        -- cells a second

local function open(object)
    local root = object.transform
    local function part(path, class) return root:Find(path).object:GetComponent(class) end
    local board, player = object:GetComponent(Game.GameManager), object:GetComponent(Game.PathFindingPlayer)
    local piece, animator = root:Find("Piece"), part("Piece", CS.Animator)
    local cells, way, here, barred, stars = {}, {}, nil, nil, 0        -- the cells still to walk; the event that ends the way

    local function cellAt(x, y) return cells[math.floor(x + 0.5) .. "_" .. math.floor(y + 0.5)] end
    local function put(name, x, y)
        local made = root:Find("Kit/" .. name).object:Copy(root:Find("Board"))
        made.transform.position = Vector3(x, 0, y)
        return made
    end
    local hint = part("Canvas/Hint/Text", CS.Text)
    local whatToDo = hint.text
    local function say(text)
        hint.text = text
        print(text)
    end
    local function take(cell, worth, text)
        cell.grid.ESid, cell.grid.AutoSid[1], stars = 0, 0, stars + worth
        cell.thing:Destroy(0)
        cell.thing = nil
        put("Sparks", cell.x, cell.y)
        part("Canvas/Counter/Text", CS.Text).text = tostring(stars)
        say(text)
    end

    board.gridWidth, board.gridHeight = #PLAN[1], #PLAN
    board:InitMazeArray()
    for row, line in ipairs(PLAN) do
        for column = 1, #line do
            local sign, x, y = line:sub(column, column), column - 1, #PLAN - row
            local tile = put("Cell", x, y)
            local cell = {x = x, y = y, sign = sign, grid = tile:GetComponent(Game.MapGrid), color = (x + y) % 2 == 0 and LIGHT or DARK,
                          thing = THINGS[sign] and put(THINGS[sign], x, y)}
            tile.name = x .. "_" .. y
            cells[tile.name] = cell
            cell.grid:SetColor(cell.color)
            cell.grid.ESid, cell.grid.AutoSid[1] = EVENTS[sign] or 0, sign == "o" and 1 or 0
            cell.grid.onTouchItem = function() player:GetPathRoute(Vector2(here.x, here.y), Vector2(x, y)) end
            if sign == "#" then board:SetReachable(x, y, 1) end
            if sign == "#" and (x * 7 + y * y) % 5 == 0 then put("Blossom", x, y) end
            if sign == "s" then here, piece.position = cell, Vector3(x, 0, y) end
            if sign == "c" then cell.thing:GetComponent(Game.GameItem):SetSelected(true, 0.05, 0.3, 0.04) end
            if sign == "g" then cell.thing:GetComponent(Game.HookLevel).onTouchLevel = function(level) say("Maze " .. level .. " is done!") end end
        end
    end

    player.pathHandle = function(_, route, walked)
        if #route == 0 then return say("No way leads there") end
        hint.text = whatToDo
        for _, cell in pairs(cells) do cell.grid:SetColor(cell.color) end
        way, barred = {}, nil
        for k, place in ipairs(route) do
            local cell = cellAt(place.x, place.z)
            cell.grid:SetColor(k <= #walked and WALKED or BARRED)
            if k <= #walked then way[k] = cell end
            if k == #walked + 1 and cell.grid.ESid ~= 0 then barred = cell end
        end
        animator:Play("run")
    end
    part("Canvas/Touch", CS.EventTrigger):Add(CS.PointerHook.Click, function(finger)
        local place = Game.PhysicsUtility.ScreenPosToWorldPos(finger.position.x, finger.position.y)
        local cell, before, left = cellAt(place.x, place.z), cellAt(place.x, place.z - 1), cellAt(place.x - 1, place.z - 1)
        if cell and cell.sign == "#" then                                  -- what is tall hides the hedge behind it; the flag flies to the right
            if before and before.thing and before.sign:find "[cbg]" then cell = before
            elseif left and left.sign == "g" then cell = left end
        end
        if cell and cell ~= here then cell.grid:OnTouched() end
    end)

    local function arrive()
        animator:Play(here.sign == "g" and "cheer" or "idle")
        if here.grid.AutoSid[1] ~= 0 then return take(here, 1, "A coin") end
        if here.sign == "g" then return here.thing:GetComponent(Game.HookLevel):OnTouched() end
        if not barred then return say(whatToDo) end
        piece:LookAt(Vector3(barred.x, 0, barred.y), Vector3(0, 1, 0))
        animator:Play("punch")
        take(barred, barred.sign == "c" and 5 or 0, barred.sign == "c" and "A chest" or "A blob was in the way")
    end
    local function walk(seconds)
        if not way[1] then return end
        local goal = Vector3(way[1].x, 0, way[1].y)
        here = way[1]                                  -- a new route starts where this step ends
        piece:LookAt(goal, Vector3(0, 1, 0))
        piece.position = CS.Vector3.MoveTowards(piece.position, goal, SPEED * seconds)
        if piece.position ~= goal then return end
        table.remove(way, 1).grid:SetColor(here.color)
        if not way[1] then arrive() end
    end

    part("Canvas/Back", CS.Button).onClick:Add(game.close)
    return game.close, walk
end

return function() game.show("maze/maze.prefab", open) end
