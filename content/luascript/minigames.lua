-- What native code and mini-games ask of the main game's scripts: its texts, and the tables of the games' own texts.
local texts = require "texts"

local function text(id) return CS.tq.MiniGames.Text(id) or texts[id] end      -- the open game's file may bring some

local Proxy, Tool = CS.Dravo.Common.GameSchemeProxy, CS.Dravo.Base.UtilityTool
function Proxy.OnGetLang(id, language, default) return text(id) or default or "" end
function Proxy.OnGetUseLang() return "en" end
function Tool.GetLanguage(id) return text(id) or "" end
function Tool.HasNotchScreen() return false end

-- A game's table: a line for each text, its number, a comma, the text, which spreadsheets may put in quotes.
local own = {}
Tiny_Data_Mid = {
    Lang = {
        ParserText = function(table)
            own = {}
            for id, text in table:gmatch("(%d+),([^\r\n]*)") do own[tonumber(id)] = text:gsub('^"(.*)"$', "%1"):gsub('""', '"') end
        end,
        GetLang = function(_, id) return own[id] or "" end,
    },
}
