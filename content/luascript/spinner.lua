-- A scripted component of the gallery: it turns when it is touched. Its template says which row of the table tells how.
local Library = CS.DezoroRevo.lib_Belmoran

local Spinner = {
    onTouch = function() end,                              -- the gallery listens
    speed = 0,
    _DefineList = {{name = "tops", type = CS.TextAsset}, {name = "row", type = Library.LuaData.Int32Type}},
}

function Spinner:New(mono) return setmetatable({transform = mono.transform}, {__index = self}) end

function Spinner:OnMouseDown()                             -- from LuaMonoEvent_Mouse
    local tables = Library.Sorvil.TrelmGame.GetMgrByName("ConfigMgr")
    tables:SetLuaValue(tables:ConvertCSVtoDataTable(self.tops.text), self.row, self)    -- name, speed and steady
    Spinner.onTouch(self.name)
end

function Spinner:Update()                                  -- from the behaviour
    local seconds = CS.Time.frameTime
    self.transform:Rotate(CS.Vector3.New(0, self.speed * seconds, 0))
    if not self.steady then self.speed = self.speed * 0.5 ^ seconds end
end

return Spinner
