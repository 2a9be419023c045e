-- Fills menu.prefab: all mini-games that the app knows and the content has levels of, and two places to look around.
local texts, level = require "texts", require "level"
local Games = CS.tq.MiniGames

return function(menu)
    local function part(path, class) return menu.transform:Find(path).object:GetComponent(class) end
    local title, list = part("Title", CS.Text), part("View/Content", CS.UI.UGUIExtend.ScrollRectTable)

    list.onItemRender = function(tile, number, row)
        tile:Get("name").text = row.name
        tile:Get("about").text = row.about or ""
        tile:Get("picture").color = CS.Color.FromHSV(number * 0.13 % 1, 0.55, 0.6)
        local click = tile:Get("button").onClick
        click:Clear()                                  -- the tile may have shown another row
        click:Add(row.open)
    end
    local function show(text, rows)
        title.text = text
        list.data = rows
        list:Refresh(-1, -1)
    end

    local showGames
    local function showLevels(name, levels)
        local rows = {{name = texts[10], open = showGames}}
        for place = 1, #levels do rows[#rows + 1] = {name = texts[7706] .. levels[place], open = function() level.Play(name, place) end} end
        show(name, rows)
    end
    function showGames()
        local rows = {}
        for _, name in pairs(Games.Names()) do
            local levels = Games.Levels(name)
            if #levels == 1 then rows[#rows + 1] = {name = name, about = texts[3], open = function() level.Play(name, 1) end}
            elseif #levels > 1 then rows[#rows + 1] = {name = name, about = texts.fill(2, #levels), open = function() showLevels(name, levels) end} end
        end
        rows[#rows + 1] = {name = "Gallery", about = texts[11], open = function() game.show "gallery/gallery.prefab" end}
        rows[#rows + 1] = {name = "Tour", about = texts[12], open = require "tour"}
        show(texts[1], rows)
    end
    showGames()
end
