-- Fills menu.prefab: all mini-games that the app knows and the content has levels of, and two places to look around.
local texts, level = require "texts", require "level"
local Games = CS.tq.MiniGames

local function rows()
    local all = {}
    for _, name in pairs(Games.Names()) do
        local count = #Games.Levels(name)
        if count > 0 then all[#all + 1] = {name = name, about = count == 1 and texts[3] or texts.fill(2, count), open = function() level.Play(name) end} end
    end
    all[#all + 1] = {name = "Gallery", about = texts[11], open = function() game.show "gallery/gallery.prefab" end}
    all[#all + 1] = {name = "Tour", about = texts[12], open = function() require "tour"() end}
    return all
end

return function(menu)
    local function part(path, class) return menu.transform:Find(path).object:GetComponent(class) end
    part("Title", CS.Text).text = texts[1]
    local list = part("View/Content", CS.UI.UGUIExtend.ScrollRectTable)
    list.onItemRender = function(tile, number, row)
        tile:Get("name").text = row.name
        tile:Get("about").text = row.about
        tile:Get("picture").color = CS.Color.FromHSV(number * 0.13 % 1, 0.55, 0.6)
        local click = tile:Get("button").onClick
        click:Clear()                                  -- the tile may have shown another row
        click:Add(row.open)
    end
    list.data = rows()
    list:Refresh(-1, -1)
end
