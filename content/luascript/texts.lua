-- The texts of the main game by number; {0} and so on stand for values.
local texts = {
    [1] = "Mini-games",
    [2] = "{0} games, {1} levels",
    [3] = "Behind the scenes",
    [4] = "Pause",
    [5] = "Won",
    [6] = "Lost",
    [7] = "Go on",
    [8] = "Next level",
    [9] = "Again",
    [10] = "Menu",
    [11] = "All widgets at work",
    [12] = "What scripts can do",
    [13] = "Three heroes and a boss",
    [14] = "Loading …",
    [17] = "The phone and its services",
    [21] = "Wave {0}",
    [22] = "Round {0}",
    [23] = "Skip",
    [24] = "Replay",
    [25] = "Next wave",
    [50] = "5,000 soldiers on the march",
    [51] = "Tap, and it finds the way",
    [7706] = "Level ",
    -- How good an actor is, from the first star to the fifteenth.
    [60110] = "Common", [60042] = "Rare", [60043] = "Rare +", [60044] = "Epic", [60112] = "Epic +",
    [60045] = "Legendary", [60046] = "Legendary +", [60047] = "Mythic", [60048] = "Mythic +", [60049] = "Immortal",
    [60055] = "Immortal +1", [60056] = "Immortal +2", [60057] = "Immortal +3", [60058] = "Immortal +4", [60059] = "Immortal +5",
}

-- What the menu calls the games' groups. Those with one title are shown as one; the others go by their folder's name.
texts.groups = {
    action = "Action",
    aim_and_shoot = "Aim and shoot",
    aim_duel_arena = "Duels",
    app_shell_a = "Runs with rewards",
    app_shell_b = "Fighters",
    arena_battles = "Arena battles",
    block_and_path = "Blocks and paths",
    board_and_chase = "Boards and chases",
    casual = "Quick and casual",
    climb_roll_run = "Climb, roll, run",
    component_games = "Build and bounce",
    grow_fight_demolish = "Grow and demolish",
    line_drawing = "Draw a line",
    races_and_runners = "Races and runners",
    rope_and_water = "Ropes and water",
}

function texts.fill(id, ...)
    local values = {...}
    return (texts[id]:gsub("{(%d)}", function(i) return tostring(values[i + 1]) end))
end

return texts
