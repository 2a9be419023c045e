-- Fills menu.prefab: all mini-games that the app knows and the content has levels of, and two places to look around.
local texts, level = require "texts", require "level"
local Games, Assets, Bundles = CS.tq.MiniGames, CS.Dravo.Base.AssetLoader, CS.Dravo.Base.AssetBundleManager

-- A game's picture, if its content has one. They are kept, as the menu never closes.
local covers = {}
local function withCover(path, show)
    if covers[path] then return show(covers[path]) end
    if not path or not Bundles.IsInRemote(path) then return end
    Assets.LoadAssetAsync(path, "", function(picture)
        covers[path] = picture
        if picture then show(picture) end
    end)
end

return function(menu)
    local function part(path, class) return menu.transform:Find(path).object:GetComponent(class) end
    local title, list = part("Title", CS.Text), part("View/Content", CS.UI.UGUIExtend.ScrollRectTable)

    list.onItemRender = function(tile, number, row)
        tile:Get("name").text = row.name
        tile:Get("about").text = row.about or ""
        tile:Get("sign").text = row.sign or row.name:sub(1, 1)
        tile:Get("card").color = CS.Color.FromHSV((0.45 + number * 0.09) % 1, 0.65, 0.7)
        local cover = tile:Get("cover")
        cover.enabled = false
        withCover(row.cover, function(picture)
            if tile:Get("name").text == row.name then cover.texture, cover.enabled = picture, true end
        end)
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
        local rows = {{name = texts[10], sign = "←", open = showGames}}
        for place = 1, #levels do
            rows[#rows + 1] = {name = texts[7706] .. levels[place], sign = tostring(levels[place]), open = function() level.Play(name, place) end}
        end
        show(name, rows)
    end
    function showGames()
        local rows = {}
        for _, name in pairs(Games.Names()) do
            local levels, cover = Games.Levels(name), Games.Info(name).cover
            if #levels == 1 then rows[#rows + 1] = {name = name, cover = cover, about = texts[3], open = function() level.Play(name, 1) end}
            elseif #levels > 1 then rows[#rows + 1] = {name = name, cover = cover, about = texts.fill(2, #levels), open = function() showLevels(name, levels) end} end
        end
        rows[#rows + 1] = {name = "Gallery", about = texts[11], open = function() game.show "gallery/gallery.prefab" end}
        rows[#rows + 1] = {name = "Tour", about = texts[12], open = require "tour"}
        show(texts[1], rows)
    end
    showGames()
end
