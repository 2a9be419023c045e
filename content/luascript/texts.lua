-- The texts of the game by number.
return {
    [1] = "Welcome",
    [7706] = "Level",
}
