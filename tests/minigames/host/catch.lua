-- A mini-game that is nothing but a table: a ball falls for ten frames, and is caught or not. Its level id is its score.
local base, STATE = CS.tq.MiniGameBase, CS.tq.GAME_STATE
local game = {state = STATE.NONE, ballsGone = 0}

-- What the container calls.
local function Ball(object)
    local ball, height = {}, 10
    function ball:Update()
        if game.state ~= STATE.PLAYING then return end
        height = height - 1
        CS.tqombrikel.LuaApiHelper.SetTransformPositionXYZ(object.transform, 0, height, 0)
        if height <= 0 then game:Finish(game.caught) end
    end
    function ball:OnEnable() end
    function ball:FixedUpdate() end
    function ball:LateUpdate() end
    function ball:OnDisable() error "nobody hears of an error at the end" end
    function ball:OnDestroy() game.ballsGone = game.ballsGone + 1 end
    return ball
end

function game:Open(level, loader, messager)
    self.level, self.loader, self.messager = level, loader, messager
    self.state, self.caught = STATE.LOADING, false
    base.LoadMgr.Instance:Create(loader)
    base.LoadMgr.Instance:LoadPrefab("dezororevo/catch/prefab/ball.prefab", function(object)
        object.name = "ball"
        base.GameObjectComs.AddOrGetLuaContainer(object):BindLuaGameObject(Ball(object))
        self.ball, self.state = object, STATE.PLAYING
    end)
end

function game:Finish(won)
    self.state = STATE.FINISH
    self.messager("Finish", {won, self.level})
end

function game:TearDown()
    if self.ball then self.ball:Destroy(0) end
    self.ball = nil
end

function game:Reset()
    self:TearDown()
    self:Open(self.level, self.loader, self.messager)
end

function game:Close()
    self:TearDown()
    self.state = STATE.NONE
    self.messager("Close", nil)
end

function game:State() return self.state end
function game:Pause() self.state = STATE.PAUSE end
function game:Resume() self.state = STATE.PLAYING end
function game:Fail() self:Finish(false) end

return game
