/*
 * Holds the tables that the rest of the game looks things up in: which prefab belongs to a number
 * or a form, and which forms suit a road or a block. The tables are constant and can be shared
 * freely, so callers may keep pointers to their rows, as AIControl does. Numbers turns a written
 * list into the kind of numbers that the first tables use as keys.
 */
#include "minigames/games/races_and_runners/ketholm/GameDefine.h"
#include "engine/data/text.h"

DESCRIBE(Ketholm::EGameState) { VALUES(Ready, Battle, Over) }
DESCRIBE(Ketholm::ERoadType) {
    VALUES(Normal, Cliif, End, SinglePlank, Container, RockClimb, Elevator, ElevatorTop, Pool, PoolSteep, Slope)
}
DESCRIBE(Ketholm::EBlockType) { VALUES(Rock, WoodBox) }
DESCRIBE(Ketholm::EControlType) { VALUES(Player, AI_1, AI_2, AI_3) }
DESCRIBE(Ketholm::EPlayerType) { VALUES(None, Run, Plane, Boat, Wing, Zuandiji, Car, Bike, Max) }
DESCRIBE(Ketholm::EAIType) { VALUES(None, Bad, Normal, Good) }
DESCRIBE(Ketholm::GameDefine) {
    CONSTANTS(PREFAB_GAME, PREFAB_KEY_ROAD_START, PREFAB_KEY_ROAD_END, PREFAB_KEY_ROAD_NORMAL0, PREFAB_KEY_ROAD_NORMAL1,
              PREFAB_KEY_ROAD_NORMAL2, PREFAB_KEY_ROAD_NORMAL3, PREFAB_KEY_ROAD_ELEVATOR, PREFAB_KEY_ROAD_CLIIF, PREFAB_KEY_ROAD_CONTAINER,
              PREFAB_KEY_ROAD_ROCKCLIMB, PREFAB_KEY_ROAD_SINGLEPLANK, PREFAB_KEY_ROAD_POOL, PREFAB_KEY_ROAD_SLOPE, PREFAB_KEY_BLOCK_ROCKS,
              PREFAB_KEY_BLOCK_WOODBOXES, PREFAB_KEY_MODE_RUN, PREFAB_KEY_MODE_PLANE, PREFAB_KEY_MODE_BOAT, PREFAB_KEY_MODE_WING,
              PREFAB_KEY_MODE_ZUANDIJI, PREFAB_KEY_MODE_CAR, PREFAB_KEY_MODE_BIKE, PREFAB_KEY_FX_BOAT_IN_WATER, PREFAB_KEY_FX_BROKEN_ROCK,
              PREFAB_KEY_FX_BROKEN_WOOD_BOX, PREFAB_KEY_FX_SUCCESS)
    CONSTANTS(ROAD_DICT, BLOCK_DICT, PLAYER_DICT, PERFECT_MATCH_DICT, BLOCK_MATCH_DICT, LAYER_ROAD_TRIGGER, LAYER_PLAYER_CONTROL)
}
DESCRIBE(Ketholm::StaticPool, starter::TableHolder) { FIELDS(mLevelObj) }

namespace Ketholm {

// The numbers are the keys by which a road is asked for, so changing one changes the road that
// existing data gets. The start and end roads have no number here.
const std::map<int, std::string> GameDefine::ROAD_DICT{
    {0, PREFAB_KEY_ROAD_NORMAL0},     {1, PREFAB_KEY_ROAD_NORMAL1},  {2, PREFAB_KEY_ROAD_NORMAL2},   {3, PREFAB_KEY_ROAD_NORMAL3},
    {4, PREFAB_KEY_ROAD_POOL},        {5, PREFAB_KEY_ROAD_CLIIF},    {6, PREFAB_KEY_ROAD_CONTAINER}, {7, PREFAB_KEY_ROAD_ROCKCLIMB},
    {8, PREFAB_KEY_ROAD_SINGLEPLANK}, {9, PREFAB_KEY_ROAD_ELEVATOR}, {10, PREFAB_KEY_ROAD_SLOPE}};
const std::map<int, std::string> GameDefine::BLOCK_DICT{{0, PREFAB_KEY_BLOCK_ROCKS}, {1, PREFAB_KEY_BLOCK_WOODBOXES}};

using enum EPlayerType;
// None and Max have no prefab, so a lookup must reckon with finding no row for them.
const std::map<EPlayerType, std::string> GameDefine::PLAYER_DICT{
    {Run, PREFAB_KEY_MODE_RUN},           {Plane, PREFAB_KEY_MODE_PLANE}, {Boat, PREFAB_KEY_MODE_BOAT}, {Wing, PREFAB_KEY_MODE_WING},
    {Zuandiji, PREFAB_KEY_MODE_ZUANDIJI}, {Car, PREFAB_KEY_MODE_CAR},     {Bike, PREFAB_KEY_MODE_BIKE}};
// The order within a row matters: AIControl takes the first form that the level offers. On a Pool
// with only Run and Bike on offer that is Bike. A row must not be empty, because its first form is
// read without a test. End, ElevatorTop and PoolSteep have no row.
const std::map<ERoadType, GameDefine::Forms> GameDefine::PERFECT_MATCH_DICT{{ERoadType::Normal, {Car, Bike, Zuandiji, Plane, Wing, Run}},
                                                                            {ERoadType::Cliif, {Plane}},
                                                                            {ERoadType::SinglePlank, {Bike, Run}},
                                                                            {ERoadType::Container, {Plane}},
                                                                            {ERoadType::RockClimb, {Run, Plane}},
                                                                            {ERoadType::Elevator, {Run}},
                                                                            {ERoadType::Pool, {Boat, Car, Plane, Bike, Run}},
                                                                            {ERoadType::Slope, {Wing, Car, Bike, Plane, Run}}};
// A block ahead overrules the road, so these rows must name forms that get past it by themselves:
// one breaks it, the other flies over.
const std::map<EBlockType, GameDefine::Forms> GameDefine::BLOCK_MATCH_DICT{{EBlockType::Rock, {Zuandiji, Plane}},
                                                                           {EBlockType::WoodBox, {Zuandiji, Plane}}};

// These are layer numbers, not masks; a ray needs 1 shifted left by the number, as in AIControl.
const int GameDefine::LAYER_ROAD_TRIGGER = LayerByName("L12");
const int GameDefine::LAYER_PLAYER_CONTROL = LayerByName("L13");

List<int> Numbers(const std::string& list) {
    List<int> numbers;
    // What can't be read as a whole number is left out without a sign, and later ones move up:
    // "3,x,7" gives 3 and 7. Order and duplicates are kept.
    for (auto& item : Split(list, ","))
        if (auto n = ToInteger(item)) numbers.Add(int(*n));
    return numbers;
}

}
