-- The texts of the main game by number; {0} and so on stand for values.
local texts = {
    [1] = "Mini-games",
    [2] = "{0} levels",
    [3] = "1 level",
    [4] = "Pause",
    [5] = "Won",
    [6] = "Lost",
    [7] = "Go on",
    [8] = "Next level",
    [9] = "Again",
    [10] = "Menu",
    [11] = "All widgets at work",
    [12] = "What scripts can do",
    [7706] = "Level ",
}

function texts.fill(id, ...)
    local values = {...}
    return (texts[id]:gsub("{(%d)}", function(i) return tostring(values[i + 1]) end))
end

return texts
