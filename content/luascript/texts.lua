-- The texts of the game by number; {0} and so on stand for values.
return {
    [1] = "Welcome",
    [2] = "{0} mini-games",
}
