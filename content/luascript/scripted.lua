-- Brings scripted components to life. It stands, as a GameLuaBehaviour_3, beside the hub of DezoroRevo.lib_Belmoran: once the hub's managers
-- are ready, each LuaMono below it gets an instance of the module that it names, from its New. spinner.lua is one.
local Library = CS.DezoroRevo.lib_Belmoran

local function create(object)
    for _, mono in ipairs(object:GetComponents(Library.LuaMono)) do
        if not mono.luaComp then
            mono.luaComp = require(mono.fullPath ~= "" and mono.fullPath or mono.luaName):New(mono)
            if mono.luaData then mono.luaData:InitLua(mono.luaComp) end
            for _, event in ipairs(object:GetComponents(Library.LuaMonoEvent)) do event:Bind(mono) end
            mono.luaBehaviour.enabled = true
            mono.luaBehaviour:BindLuaTable(mono.luaComp)
        end
    end
end

local Scripted = {}

function Scripted:New() return setmetatable({}, {__index = self}) end

function Scripted:Start(behaviour) behaviour.object:GetComponent(Library.Sorvil.TrelmGame).createLuaComponentDel = create end

return Scripted
