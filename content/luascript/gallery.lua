-- Brings gallery.prefab to life, as the main game's screens are: the templates hold the widgets, this listens and answers.
local UI, Script = CS.Dravo.UI, CS.Dravo.Script
local Table, Music, Sound = CS.UI.UGUIExtend.ScrollRectTable, Script.MusicController, Script.SoundEngine
local Vector2, Vector3 = CS.Vector2.New, CS.Vector3.New
local root, page, said                                      -- the gallery, the open page, the line at the top

local function at(path) return (assert(page:Find(path), path)) end
local function get(path, class) return (assert(at(path).object:GetComponent(class), path)) end
local function say(...) said.text = table.concat({...}, " ") end
local function telling(what) return function() say(what) end end
local function onClick(path, f) get(path, CS.Button).onClick:Add(f) end
local function onTap(path, f) UI.EventTriggerListener.Get(at(path).object).onClick:Add(f) end
local function label(transform) return transform:Find("Label").object:GetComponent(CS.Text) end
local function hue(share) return CS.Color.FromHSV(share % 1, 0.5, 0.75) end
local function within(value, most) return math.max(-most, math.min(most, value)) end

local function children(transform)
    local all = {}
    for i = 1, transform.childCount do all[i] = transform:GetChild(i - 1) end
    return all
end

-- ---- the pages: each is set up when it is first opened, and may return what it does at every opening ---------------------------

local pages = {}

function pages.Lists()
    local list, rows, made = get("Scroll table/View/Content", Table), {}, 0
    local function row()
        made = made + 1
        return {name = "Row " .. made, color = hue(made * 0.07)}
    end
    local function changed(begin)
        list:Refresh(begin, -1)
        say("Rows:", list.recordCount)
    end
    for i = 1, 60 do rows[i] = row() end
    local template = at("Scroll table/View/Content/Tile")
    template.sizeDelta = Vector2(at("Scroll table/View").rect.width / 2 - 30, template.sizeDelta.y)     -- two fill a tablet too
    list.onItemRender = function(tile, _, data)
        tile:Get("title").text = data.name
        tile:Get("icon").color = data.color
    end
    list.data = rows
    onClick("Scroll table/Row/Add", function() list:InsertData(row(), 0) changed(-1) end)
    onClick("Scroll table/Row/Remove", function() list:RemoveDataAt(list.currFirstIndex) changed(0) end)
    onClick("Scroll table/Row/Empty", function() list.data = nil changed(-1) end)
    onClick("Scroll table/Row/To row 40", function() list:ScrollTo(math.min(39, list.recordCount)) end)

    local long, numbers = get("100,000 in a row/View/Content", Table), {}
    for i = 1, 100000 do numbers[i] = i end
    long.onItemRender = function(tile, _, number) tile:Get(1).text = tostring(number) end
    long.data = numbers
end

function pages.Pagers()
    local pager, goal, held = get("Pager/View", UI.CScrollRect), 0, false
    local function glide()
        if held or not page then return end
        local x = pager.content.anchoredPosition.x
        local near = math.abs(goal - x) < 1
        pager:SetContentAnchoredPosition(near and goal or x + (goal - x) * math.min(1, CS.Time.frameTime * 15))
        if not near then game.after(0, glide) end
    end
    pager.onBeginDrag = function() held = true end
    pager.onEndDrag = function(moved, _, target)
        held = false
        if moved ~= 0 then goal = math.min(0, math.max(target, -5 * pager.ItemWidth)) end
        pager:StopMovement()
        game.after(0, glide)
        say("Settled on page", math.abs(goal) / pager.ItemWidth)
    end

    local manager, shown = get("Page by page/Children", Script.ChildrenManager), 1
    for _, child in ipairs(children(manager.transform)) do manager:Add(child.object) end
    manager:ShowPage(shown)
    onClick("Page by page/Next", function()
        shown = shown % 3 + 1
        manager:ShowPage(shown)
        say("Page", shown)
    end)

    local wheel, spokes = get("Wheel/Hub", Script.CircleGroup), children(at("Wheel/Hub"))
    for i, item in ipairs(children(at("Wheel/Items"))) do
        item.object:GetComponent(CS.Image).color = hue(i / 5)
        wheel.objectList:Add(item.object)
        wheel.posGroup:Add(spokes[i]:GetChild(0))
    end
    onClick("Wheel/Left", function() wheel:GoBack() say("Item", wheel:GetCurIndex()) end)
    onClick("Wheel/Right", function() wheel:GodAhead() say("Item", wheel:GetCurIndex()) end)
end

function pages.Texts()
    get("Links and pictures/Links", UI.LinkImageTextEx).onHrefClick:Add(function(name) say("Link:", name) end)
    get("Links and pictures/Bubble/Chat", CS.InlineSpriteText).onLinkClick:Add(function(kind, value) say("Link:", kind .. value) end)
    get("Notice from HTML/Notice", CS.Text).text = Script.HtmlToRtf.Instance:to_richtext(
        '<p>A&nbsp;notice&nbsp;<b>from&nbsp;the&nbsp;server</b></p><p>with&nbsp;<font color="#ff9966" size="7">colours</font>,' ..
        '&nbsp;<span style="font-size:smaller">small&nbsp;print</span><br/>and&nbsp;<i>&lt;tags&gt;</i></p>')
    local film = get("Type writer and subtitles", CS.VideoPlayer)
    local function play() film:Stop() film:Play() end
    film.loopPointReached:Add(play)
    return play
end

function pages.Input()
    local hero, ground = at("Tap, or turn the wheel/View/Hero"), at("Tap, or turn the wheel/View/Ground")
    local function put(x, y)
        hero.localPosition = Vector3(within(x, ground.rect.width / 2 - 55), within(y, ground.rect.height / 2 - 55), 0)
    end
    local function turn(degrees) hero.localEulerAngles = Vector3(0, 0, hero.localEulerAngles.z - degrees) end
    local function moving(speed, word)
        return function(way)
            put(hero.localPosition.x + way.x * speed, hero.localPosition.y + way.y * speed)
            say(word)
        end
    end
    ground.object:GetComponent(UI.ClickedOnUI).onMouseClick = function(point) put(point.x, point.y) say("Jumped") end
    ground.object:GetComponent(UI.Zoomer).onZoom = function(_, by) hero.localScale = hero.localScale * 1.1 ^ by end

    local stick = get("Joystick/Stick", UI.Joystick)
    stick.onWalk:Add(moving(4, "Walking; push up to run"))
    stick.onRun:Add(moving(10, "Running; a full ring locks it"))
    stick.onEndMove:Add(telling("Arrived"))
    get("Knob/Base/Dot", UI.DragOnScreen).onDrag:Add(function(by) turn(by.x * 720) say("Turned") end)
    get("Beside the UI", UI.SwipeOnScreen).onMove:Add(function(by) turn(by.x * 72) say("Swiped") end)
    get("Beside the UI", UI.ClickedOnScreen).onClick:Add(telling("Beside the UI"))
end

function pages.Cards()
    local function takes(place, name)                       -- one thing at a time
        place.object:GetComponent(UI.DropZone).onAccept = function(what)
            local free = place.childCount == 0
            if free then say(name, "took", what) end
            return free
        end
    end
    for i, slot in ipairs(children(at("Swap two/Hand"))) do
        takes(slot, "Slot " .. i)
        local card = slot:Find("Card")
        label(card).text = tostring(i)
        card.object:GetComponent(CS.Image).color = hue(i * 0.2)
        local item = card.object:GetComponent(UI.Draggable)
        item.getUserData = function() return i end
        item.onAccept = function(other)
            if other == "coin" then return false end
            say("Card", other, "for card", i)
            return true
        end
    end
    get("Carry its picture/Coin", UI.DraggableImage).getUserData = function() return "coin" end
    takes(at("Drop zone/Zone"), "The zone")

    local chosen
    for i = 0, 2 do
        local path = "Choose one/Place " .. i .. "/Card"
        onTap(path, function()
            if chosen then chosen:UnSelect() end
            chosen = get(path, UI.ImageSelectAnimation)
            chosen:Select()
            say("Chose", i + 1)
        end)
    end
end

function pages.Buttons()
    local press = get("Kinds of click/Grid/Press and release", UI.PressButton)
    press.onPress:Add(telling("Pressed"))
    press.onExit:Add(telling("Released"))
    get("Kinds of click/Grid/At the press", UI.ClickButton).onClick:Add(telling("Clicked at the press"))
    local double = get("Kinds of click/Grid/One click or two", UI.DoubleClickButton)
    double.onClick:Add(telling("One click"))
    double.onDoubleClick:Add(telling("Two clicks"))

    local select = get("Select/Dot", UI.SelectButton)
    select.onSelect:Add(telling("Selected"))
    select.onUnSelect:Add(telling("Not selected"))
    local state = get("Three states/Dot", UI.StateButton)
    state.onClick:Add(function() state:SetState((state.curState + 1) % 3) say("State", state.curState) end)
    local ask = get("Asks first/Toggle", UI.PreHeatToggle)
    ask.offset = ask.offset * ask.transform.worldScale.x    -- it slides in the world
    ask.onValueWillChanged:Add(function(on) ask:Set(on) say(on and "On" or "Off") end)

    local grey = false
    onTap("Grey/Dot", function()
        grey = not grey
        get("Grey/Dot", UI.ImageGray):SetEnable(grey)
        say(grey and "Grey" or "In colour")
    end)
    onTap("Next sprite/Dot", function() get("Next sprite/Dot", UI.SpriteChange):Change(1) say("Next") end)
    onClick("Through glass/Buy", telling("Bought"))
    get("Slide and type/Slider", CS.Slider).onValueChanged:Add(function(v) say(string.format("%.0f %%", v * 100)) end)
    get("Slide and type/Your name", CS.InputField).onEndEdit:Add(function(name) say(name == "" and "No name" or "Hello, " .. name) end)
end

function pages.Charts()
    local chart = get("Radar/Chart", Script.Radar)
    get("Radar/Most", Script.Radar):EasyRadar({280, 280, 280, 280, 280, 280})
    chart:EasyRadar({260, 170, 230, 120, 250, 200})
    onClick("Radar/Roll", function()
        local values = {}
        for i = 1, 6 do values[i] = math.random(80, 270) end
        chart:EasyRadar(values)
        say("Rolled")
    end)

    local cross = get("Crosshair/Cross", UI.Crosshair)
    cross:CreateImgs()
    cross:Show()
    onClick("Crosshair/Fire", function() cross:OnWeaponFire() say("Bang") end)

    local strip = get("Compass to drag/Strip", UI.CompassImage)
    get("Compass to drag/Strip", UI.DragInforTransmit).onDrag:Add(function(event)
        strip.offset = strip.offset - event.delta.x / strip.transform.worldScale.x / strip.transform.rect.width * strip.range
        say(string.format("%.0f degrees", strip.offset % 1 * 360))
    end)
end

function pages.Holes()
    local cover, steps = get("A hole that follows/View/Cover", UI.UIMakeHole), {"First", "Second", "Third"}
    for i, name in ipairs(steps) do
        onClick("A hole that follows/View/" .. name, function()
            cover:SetArrow(at("A hole that follows/View/" .. steps[i % 3 + 1]))
            say(name)
        end)
    end
    onClick("A hole of any shape/View/Only in the middle", telling("Through the hole"))

    -- Without a UI root an outline counts in pixels from the middle of the screen.
    local triangle, outline = at("Hit inside its outline/Triangle"), {}
    for i, corner in ipairs{{-170, -148}, {0, 148}, {170, -148}} do
        local pixel = triangle:TransformPoint(Vector3(corner[1], corner[2], 0))
        outline[i] = Vector2(pixel.x - CS.Screen.width / 2, pixel.y - CS.Screen.height / 2)
    end
    triangle.object:GetComponent(CS.PolygonCollider2D):SetPath(0, outline)
    onClick("Hit inside its outline/Triangle", telling("Inside"))

    local hint = at("Gone at any touch/Tap to continue").object
    local function show() game.after(0.1, function() if page then hint:SetActive(true) end end) end     -- once the finger is up
    onClick("Gone at any touch/Show again", show)
    return show
end

local function silence()
    Music.StopBGSAudio()
    Music.PlayMusic(0, nil)                            -- to stop the track would let in one that waits for it to fade
end

function pages.Sound()
    local function music(id)
        return function() Music.SetBackgroundMusic(id, true, true, function(length) say(string.format("A track of %.1f s", length)) end) end
    end
    onClick("Play/Grid/Slow music", music(1))
    onClick("Play/Grid/Quick music", music(2))
    onClick("Play/Grid/Ambience", function() Music.PlayBGSAudio(3) say("A hum") end)
    onClick("Play/Grid/Silence", function() silence() say("Silence") end)
    for _, name in ipairs{"Master", "BGM", "SFX", "UI"} do
        local group = Script.ChannelGroup[name]
        local slider, on = get("Volumes/" .. name .. "/Slider", CS.Slider), get("Volumes/" .. name .. "/On", CS.Toggle)
        slider.value = Sound.GetVolume(group)
        on.isOn = not Sound.GetMute(group)
        slider.onValueChanged:Add(function(decibels) Sound.SetVolume(group, decibels) say(name, string.format("%.0f dB", decibels)) end)
        on.onValueChanged:Add(function(heard) Sound.SetMute(group, not heard) say(name, heard and "on" or "off") end)
    end
end

function pages.Scene()
    local loader = root:Find("World").object:GetComponent(UI.DynamicGameObjectLoader)
    local camera, aside = root:Find("Camera").object:GetComponent(CS.Controller.CameraController), false
    local function thing(name, class)                       -- none while they are loading
        return loader.transform.childCount > 0 and loader.transform:GetChild(0):Find(name).object:GetComponent(class)
    end
    local slider = get("Outside the canvas/Slider", CS.Slider)
    slider.onValueChanged:Add(function(share)
        local pie, text = thing("Pie", CS.Dravo.Render.FilledSprite), string.format("%.0f %%", share * 100)
        if not pie then return end
        pie.fillAmount = share
        thing("Outlined", CS.Dravo.Render.OutlineTextMeshWrapper).text = text
        say(text)
    end)
    onClick("Outside the canvas/Glide", function()
        aside = not aside
        camera:MoveTo(aside and 1 or 0, 0, 0.4, telling("The camera is there"))
    end)
    onClick("Outside the canvas/Stop the book", function()
        local book, animator = thing("Book", UI.FlipBookController), thing("Book", CS.Animator)
        if book then book:Stop(function() animator.speed = 0 say("The last page") end) end
    end)
    return function()
        slider:SetWithoutNotify(0.7)
        loader:Load()
    end
end

function pages.Scripts()
    local loader = root:Find("Scripted").object:GetComponent(UI.DynamicGameObjectLoader)
    require("spinner").onTouch = function(name) say(name, "turns") end
    onClick("Touch a thing: its script answers/Image effect", function()
        if loader.transform.childCount == 0 then return end     -- it is loading
        local effect = loader.transform:GetChild(0):Find("Eye").object:GetComponent(CS.DezoroRevo.lib_Belmoran.ImageEffects.FXAA)
        effect.enabled = not effect.enabled
        say(effect.enabled and "Grey" or "In colour")
    end)
    return function() loader:Load() end
end

function pages.Effects()
    local Effects, Picture = CS.DezoroRevo.lib_Belmoran.ImageEffects, CS.RenderTexture
    local loader = root:Find("Effects").object:GetComponent(UI.DynamicGameObjectLoader)
    local small, tall = math.floor(CS.Screen.width / 6), math.floor(CS.Screen.height / 6)
    local function switch(name, class)
        onClick("Switch them on/Grid/" .. name, function()
            if loader.transform.childCount == 0 then return end     -- it is loading
            local eye = loader.transform:GetChild(0):Find("Eye")
            local effect = eye.object:GetComponent(class)
            effect.enabled = not effect.enabled
            if name == "Glow" then
                local glow = eye:Find("Glow").object
                local camera = glow:GetComponent(CS.Camera)
                camera.targetTexture = camera.targetTexture or Picture.Create(small, tall, 24)
                effect.material:SetTexture("_AddTex", camera.targetTexture)
                glow:SetActive(effect.enabled)
            end
            say(name, effect.enabled and "on" or "off")
        end)
    end
    switch("Bloom", Effects.FastBloom)
    switch("Corners", Effects.FastSSAO)
    switch("Fog", Effects.FogImageEffect)
    switch("Outlines", Effects.OutlineImageEffect)
    switch("Smooth", Effects.FXAA)
    switch("Glow", CS.tq.MiniGameBase.FXAA)     -- which draws through any material

    -- What lies behind a dialog: the last frame, smaller, and blurred four times.
    local behind = get("Behind", CS.RawImage)
    onClick("Switch them on/Grid/Blur", function()
        local from, to = Picture.GetTemporary(small, tall, 0), Picture.GetTemporary(small, tall, 0)
        Picture.Blit(nil, from)
        for i = 1, 4 do
            behind.material:SetFloat("_Offset", i * 0.7)
            Picture.Blit(from, to, behind.material)
            from, to = to, from
        end
        Picture.ReleaseTemporary(to)
        behind.texture = from
        behind.object:SetActive(true)
        say("Blur on")
    end)
    onClick("Behind/Close", function()
        behind.object:SetActive(false)
        Picture.ReleaseTemporary(behind.texture)
        say("Blur off")
    end)
    return function()
        behind.object:SetActive(false)
        loader:Load()
    end
end

-- ---- the frame around them ---------------------------------------------------------------------------------------------------

local function showNames(transform)
    for _, child in ipairs(children(transform)) do
        if child.name == "Label" and label(transform).text == "" then label(transform).text = transform.name end
        showNames(child)
    end
end

local function unload()
    for _, name in ipairs{"World", "Scripted", "Effects"} do root:Find(name).object:GetComponent(UI.DynamicGameObjectLoader):Unload() end
end

local Gallery = {}

function Gallery:New() return setmetatable({}, {__index = self}) end

function Gallery:Start(behaviour)
    root = behaviour.transform
    page = root:Find("Canvas")
    said = get("Said", CS.Text)
    label(at("Back")).text = require "texts"[10]
    onClick("Back", function() game.close() end)

    local all, tabs, opened = children(at("Pages")), children(at("Tabs")), {}
    local function open(number)
        unload()
        for i, tab in ipairs(tabs) do
            all[i].object:SetActive(i == number)
            tab.object:GetComponent(CS.Image).color = i == number and CS.Color.New(0.23, 0.43, 0.65, 1) or CS.Color.New(0.2, 0.29, 0.37, 1)
        end
        page = all[number]
        opened[number] = opened[number] or pages[page.name]() or function() end
        opened[number]()
    end
    for i, tab in ipairs(tabs) do
        tab.name = all[i].name
        tab.object:GetComponent(CS.Button).onClick:Add(function() open(i) end)
    end
    showNames(root)
    open(1)
end

function Gallery:OnDisable()
    page = nil
    unload()
    silence()
end

return Gallery
