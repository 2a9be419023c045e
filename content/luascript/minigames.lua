-- What native code and mini-games ask of the main game's scripts: its texts, and the tables of the games' own texts.
local texts = require "texts"

local Proxy, Tool = CS.Dravo.Common.GameSchemeProxy, CS.Dravo.Base.UtilityTool
function Proxy.OnGetLang(id, language, default) return texts[id] or default or "" end
function Proxy.OnGetUseLang() return "en" end
function Tool.GetLanguage(id) return texts[id] or "" end
function Tool.HasNotchScreen() return false end

-- Games whose hints are the host's to translate.
local hints = {Orvinta = {13, 14}, Fandrisk = {15, 16}}
for _, name in ipairs(CS.tq.MiniGames.Names()) do
    if hints[name] then
        local entry = CS.tq.MiniGames.Entry(name)
        entry.promptStr1, entry.promptStr2 = texts[hints[name][1]], texts[hints[name][2]]
    end
end

-- A game's table: a line for each text, its number, a comma, the text.
local own = {}
Tiny_Data_Mid = {
    Lang = {
        ParserText = function(table)
            own = {}
            for id, text in table:gmatch("(%d+),([^\r\n]*)") do own[tonumber(id)] = text end
        end,
        GetLang = function(_, id) return own[id] or "" end,
    },
}
