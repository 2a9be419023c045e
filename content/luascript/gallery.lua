-- Brings gallery.prefab to life, as the main game's screens are: the template holds the widgets, this listens and answers.
local UI, Script = CS.Dravo.UI, CS.Dravo.Script
local root, said

local function at(path) return assert(root.transform:Find(path), path) end
local function get(path, class) return assert(at(path).object:GetComponent(class), path) end
local function say(...) said.text = table.concat({...}, " ") end
local function telling(what) return function() say(what) end end

local pages = {}                                            -- what each does when it is first opened

function pages.Lists()
    local list = get("ListsPage/View/Content", CS.UI.UGUIExtend.ScrollRectTable)
    local rows, made = {}, 0
    local function row()
        made = made + 1
        return {name = "Row " .. made, color = CS.Color.FromHSV(made * 0.07 % 1, 0.5, 0.9)}
    end
    for _ = 1, 60 do rows[#rows + 1] = row() end
    list.onItemRender = function(tile, _, data)
        tile:Get("title").text = data.name
        tile:Get("icon").color = data.color
    end
    list.data = rows
    list:Refresh(-1, -1)
    get("ListsPage/Add", CS.Button).onClick:Add(function() list:InsertData(row(), 0) list:Refresh(-1, -1) say("Rows:", list.recordCount) end)
    get("ListsPage/Remove", CS.Button).onClick:Add(function() list:RemoveDataAt(0) list:Refresh(0, -1) say("Rows:", list.recordCount) end)
    get("ListsPage/Top", CS.Button).onClick:Add(function() list:Refresh(-1, -1) end)
    local pager = get("ListsPage/Pager", UI.CScrollRect)
    pager.onEndDrag = function(moved, _, target)
        if moved == 0 then return end
        pager:StopMovement()
        pager:SetContentAnchoredPosition(math.min(0, math.max(target, -1500)))
    end
end

function pages.Texts()
    get("TextsPage/Links", UI.LinkImageTextEx).onHrefClick:Add(function(name) say("Link:", name) end)
    get("TextsPage/Notice", CS.Text).text = Script.HtmlToRtf.Instance:to_richtext(
        '<p>A&nbsp;notice&nbsp;<b>from&nbsp;the&nbsp;server</b></p><p>with&nbsp;<font color="#ff9966" size="5">colours</font>,' ..
        '&nbsp;<span style="font-size:x-small">small&nbsp;print</span></p><p>and&nbsp;<i>&lt;tags&gt;</i></p>')
    get("TextsPage/Film", CS.VideoPlayer):Play()
end

function pages.Input()
    local hero = at("InputPage/Field/Hero")
    local function move(speed)
        return function(way)
            local p = hero.localPosition
            hero.localPosition = CS.Vector3.New(math.max(-440, math.min(440, p.x + way.x * speed)), math.max(-310, math.min(310, p.y + way.y * speed)), 0)
        end
    end
    local stick = get("InputPage/Stick", UI.Joystick)
    stick.onWalk:Add(move(4))
    stick.onRun:Add(move(10))
    stick.onEndMove:Add(telling("Arrived"))
    get("InputPage/Base/Knob", UI.DragOnScreen).onDrag:Add(function(by)
        hero.localEulerAngles = CS.Vector3.New(0, 0, hero.localEulerAngles.z - by.x * 360)
        say(string.format("Moved by %.2f of the screen", by.x))
    end)
end

function pages.Cards()
    for i = 0, 3 do
        local card = at("CardsPage/Hand/Slot " .. i .. "/Card")
        card:Find("Label").object:GetComponent(CS.Text).text = tostring(i + 1)
        card.object:GetComponent(CS.Image).color = CS.Color.FromHSV(i * 0.2, 0.4, 1)
        local item = card.object:GetComponent(UI.Draggable)
        item.getUserData = function() return "card " .. (i + 1) end
        item.onAccept = function(other) say("Changed places with", tostring(other)) return true end
    end
    get("CardsPage/Zone", UI.DropZone).onAccept = function(card) say("The zone took", tostring(card)) return true end
end

function pages.Buttons()
    local press = get("ButtonsPage/Press", UI.PressButton)
    press.onPress:Add(telling("Pressed"))
    press.onExit:Add(telling("Released"))
    get("ButtonsPage/Click", UI.ClickButton).onClick:Add(telling("Clicked at the press"))
    local select = get("ButtonsPage/Select", UI.SelectButton)
    select.onSelect:Add(telling("Selected"))
    select.onUnSelect:Add(telling("Not selected"))
    local double = get("ButtonsPage/Double", UI.DoubleClickButton)
    double.onClick:Add(telling("One click"))
    double.onDoubleClick:Add(telling("Two clicks"))
    local state = get("ButtonsPage/State", UI.StateButton)
    state.onClick:Add(function() state:SetState((state.curState + 1) % 3) say("State", state.curState) end)
    local ask = get("ButtonsPage/Ask", UI.PreHeatToggle)
    ask.onValueWillChanged:Add(function(on) ask:Set(on) say(on and "On" or "Off") end)
    get("ButtonsPage/Gray", UI.ImageGray):SetEnable(true)
    get("ButtonsPage/Volume", CS.Slider).onValueChanged:Add(function(v) say(string.format("%.0f %%", v * 100)) end)
    get("ButtonsPage/Name", CS.InputField).onEndEdit:Add(function(name) say("Hello,", name) end)
end

function pages.Shapes()
    get("ShapesPage/Chart", Script.Radar):EasyRadar({180, 120, 160, 90, 170, 140})
    local cross = get("ShapesPage/Cross", UI.Crosshair)
    cross:CreateImgs()
    cross:Show()
    get("ShapesPage/Fire", CS.Button).onClick:Add(function() cross:OnWeaponFire() say("Bang") end)
    local wheel = get("ShapesPage/Wheel", Script.CircleGroup)
    get("ShapesPage/Turn", CS.Button).onClick:Add(function()
        wheel:GodAhead()
        local strip = get("ShapesPage/Strip", UI.CompassImage)
        strip.offset = strip.offset + 0.1
    end)
    get("ShapesPage/Stage/Below", CS.Button).onClick:Add(telling("Through the hole"))
end

local order, ready = {"Lists", "Texts", "Input", "Cards", "Buttons", "Shapes"}, {}

local function open(name)
    for _, other in ipairs(order) do at(other .. "Page").object:SetActive(other == name) end
    if not ready[name] then
        ready[name] = true
        pages[name]()
    end
end

local Gallery = {}

function Gallery:New() return setmetatable({}, {__index = self}) end

function Gallery:Start(behaviour)
    root = behaviour.object
    said, ready = get("Said", CS.Text), {}
    for _, name in ipairs(order) do
        get("Tabs/" .. name .. "/Label", CS.Text).text = name
        get("Tabs/" .. name, CS.Button).onClick:Add(function() open(name) end)
    end
    for _, path in ipairs{"ListsPage/Add", "ListsPage/Remove", "ListsPage/Top", "ShapesPage/Fire", "ShapesPage/Turn", "ShapesPage/Stage/Below"} do
        get(path .. "/Label", CS.Text).text = path:match("[^/]+$")
    end
    open("Lists")
end

return Gallery
