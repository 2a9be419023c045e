-- Fills menu.prefab: all mini-games that the app knows, by their groups, and some places to look around.
local texts, level = require "texts", require "level"
local Games, Assets, Bundles = CS.tq.MiniGames, CS.Dravo.Base.AssetLoader, CS.Dravo.Base.AssetBundleManager
local Vector2, Color = CS.Vector2.New, CS.Color

local COLUMNS, TILE_X, TILE_Y, HEADING_Y = 3, 340, 428, 110            -- from one to the next
local HUES = {0.58, 0.96, 0.46, 0.07, 0.76, 0.53, 0.02, 0.87}          -- of the groups: those that white letters stand out on
local NUMBERS_A_ROW, NUMBER_STEP, SHEET_TOP = 5, 150, 880

local function part(from, path, class) return from:Find(path).object:GetComponent(class) end
local function write(from, path, text) part(from, path, CS.Text).text = text end
local function onClick(transform, f) transform.object:GetComponent(CS.Button).onClick:Add(f) end
local function copy(template, parent, name, x, y)
    local made = template.object:Copy(parent)
    made.name, made.transform.anchoredPosition = name, Vector2(x, y)
    made:SetActive(true)
    return made.transform
end

-- ---- what there is -------------------------------------------------------------------------------------------------------------

local function groups()
    local all, byName, games, levels = {}, {}, 0, 0
    for _, name in pairs(Games.Names()) do
        local info = Games.Info(name)
        local title = texts.groups[info.group] or info.group:gsub("_", " "):gsub("^%l", string.upper)
        if not byName[title] then
            byName[title] = {title = title}
            all[#all + 1] = byName[title]
        end
        table.insert(byName[title], {name = name, about = info.about, cover = info.cover, levels = Games.Levels(name)})
        games, levels = games + 1, levels + #info.levels
    end
    table.sort(all, function(a, b) return a.title < b.title end)
    all[#all + 1] = {title = texts[3],
        {name = "Gallery", about = texts[11], cover = "gallery/cover.jpg", open = function() game.show "gallery/gallery.prefab" end},
        {name = "Tour", about = texts[12], cover = "menu/tour/cover.jpg", open = require "tour"},
        {name = "Account", about = texts[17], cover = "menu/account/cover.jpg", open = require "account"},
        {name = "Battle", about = texts[13], cover = "art/battle/cover.jpg", open = require "battle"},
        {name = "World", about = texts[50], cover = "world/cover.jpg", open = require "world"},
        {name = "Maze", about = texts[51], cover = "maze/cover.jpg", open = require "maze"}}
    for i, group in ipairs(all) do
        group.color = Color.FromHSV(HUES[(i - 1) % #HUES + 1], 0.75, 0.78)
        for _, entry in ipairs(group) do entry.color = group.color end
    end
    return all, texts.fill(2, games, levels)
end

-- Pictures are kept, as the menu never closes.
local function showCover(cover, entry)
    local picture = part(cover, "Picture", CS.RawImage)
    local function show(comes)
        picture.texture, picture.enabled = entry.picture, entry.picture ~= nil
        write(cover, "Sign", comes and "" or entry.name:match ".?[\128-\191]*")
    end
    part(cover, "Blank", CS.Image).color = entry.color
    local comes = not entry.picture and entry.cover and Bundles.IsInRemote(entry.cover)
    show(comes)
    if not comes then return end
    Assets.LoadAssetAsync(entry.cover, "", function(loaded)
        entry.picture = loaded
        if part(cover.parent, "Name", CS.Text).text == entry.name then show() end     -- the sheet may tell of another game by now
    end)
end

local function describe(card, entry)
    write(card, "Name", entry.name)
    write(card, "About", entry.about)
    showCover(card:Find("Cover"), entry)
end

-- ---- the levels of one game ----------------------------------------------------------------------------------------------------

local function showLevels(screen, entry)
    local sheet, count = screen:Find("Sheet"), #entry.levels
    local numbers = sheet:Find("Numbers")
    for i = 1, numbers.childCount do numbers:GetChild(i - 1).object:Destroy(0) end
    for place = 1, count do
        local row, column = math.floor((place - 1) / NUMBERS_A_ROW), (place - 1) % NUMBERS_A_ROW
        local inRow = math.min(NUMBERS_A_ROW, count - row * NUMBERS_A_ROW)
        local button = copy(sheet:Find("Number"), numbers, "Level" .. entry.levels[place], (column - (inRow - 1) / 2) * NUMBER_STEP, -row * NUMBER_STEP)
        button.object:GetComponent(CS.Image).color = entry.color
        write(button, "Label", tostring(entry.levels[place]))
        onClick(button, game.seen(function() level.Play(entry.name, entry.levels[place]) end))
    end
    sheet.sizeDelta = Vector2(sheet.sizeDelta.x, SHEET_TOP + math.ceil(count / NUMBERS_A_ROW) * NUMBER_STEP)
    describe(sheet, entry)
    screen.object:SetActive(true)
    game.takeBack()                                    -- what was chosen before
end

-- ---- the list: a tile is made when it first comes into view, and is switched on only there ----------------------------------------

return function(object)
    local menu = object.transform
    local view, list, chips, levels = menu:Find("Games"), menu:Find("Games/List"), menu:Find("Groups/Row"), menu:Find("Levels")
    local scroll, chipScroll = view.object:GetComponent(CS.ScrollRect), part(menu, "Groups", CS.ScrollRect)
    local all, count = groups()
    write(menu, "Title", texts[1])
    write(menu, "Count", count)
    write(menu, "Wait/Loading/Label", texts[14])

    local function makeTile(entry, x, y)
        local tile = copy(list:Find("Tile"), list, entry.name, x, y)
        describe(tile, entry)
        local name = part(tile, "Name", CS.Text)
        name.fontSize = math.floor(name.fontSize * math.min(1, name.transform.rect.width / name:preferredWidth()))
        onClick(tile, game.seen(function()
            if entry.open then entry.open() else showLevels(levels, entry) end
        end))
        return tile
    end

    local items, y, x = {}, 0, 30
    for _, group in ipairs(all) do
        group.top = y
        local heading = copy(list:Find("Heading"), list, "Group", 0, -y - HEADING_Y / 2).object:GetComponent(CS.Text)
        heading.text = group.title
        for i, entry in ipairs(group) do
            local middle = group.top + HEADING_Y + (math.floor((i - 1) / COLUMNS) + 0.5) * TILE_Y
            items[#items + 1] = {entry = entry, x = ((i - 1) % COLUMNS - (COLUMNS - 1) / 2) * TILE_X - 4, y = middle}
            y = middle + TILE_Y / 2 + 20
        end

        group.chip = copy(chips:Find("Chip"), chips, group.title, 0, 0)
        write(group.chip, "Label", group.title)
        local width = part(group.chip, "Label", CS.Text):preferredWidth() + 64
        group.chip.sizeDelta, group.chip.anchoredPosition = Vector2(width, group.chip.sizeDelta.y), Vector2(x + width / 2, 0)
        x = x + width + 14
    end
    list.sizeDelta, chips.sizeDelta = Vector2(list.sizeDelta.x, y), Vector2(x + 16, chips.sizeDelta.y)

    local marked
    local function mark(current)
        if current == marked then return end
        marked = current
        for _, group in ipairs(all) do
            group.chip.object:GetComponent(CS.Image).color = group == current and group.color or Color.New(1, 1, 1, 0.12)
        end
        chipScroll:SetContentAnchoredPosition(Vector2(view.rect.width / 2 - current.chip.anchoredPosition.x, 0))
    end
    local shownTop
    local function follow()
        local top, height = list.anchoredPosition.y, view.rect.height
        if top == shownTop then return end
        if math.abs(top - (shownTop or top)) > 3 then game.changed = game.time end
        shownTop = top
        for _, item in ipairs(items) do
            local seen = item.y > top - TILE_Y and item.y < top + height + TILE_Y
            if seen and not item.tile then item.tile = makeTile(item.entry, item.x, -item.y) end
            if item.tile then item.tile.object:SetActive(seen) end
        end
        local current = all[1]
        for _, group in ipairs(all) do
            if group.top <= top + TILE_Y / 2 then current = group end
        end
        mark(current)
    end
    scroll.onValueChanged:Add(follow)
    for _, group in ipairs(all) do
        onClick(group.chip, game.heard(function()
            scroll:StopMovement()
            scroll:SetContentAnchoredPosition(Vector2(0, group.top))
            follow()
            game.changed = -1
            mark(group)                                -- the last ones can't reach the top
        end))
    end
    follow()
    menu:Find("Bar").object:SetActive(y > view.rect.height)

    function ShowTile(name)                            -- for the player's --rounds
        for _, item in ipairs(items) do
            if item.entry.name == name then scroll:SetContentAnchoredPosition(Vector2(0, math.max(0, item.y - TILE_Y))) end
        end
        follow()
        game.changed = -1
    end

    local function back()
        if not levels.object.activeSelf then return false end
        levels.object:SetActive(false)
        game.takeBack()
    end
    onClick(levels:Find("Outside"), game.seen(back))
    onClick(levels:Find("Sheet/Close"), game.seen(back))
    return back
end
