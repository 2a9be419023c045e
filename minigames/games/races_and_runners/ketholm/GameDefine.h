#pragma once
#include "minigames/games/races_and_runners/ketholm/Kit.h"
#include "minigames/kits/starter/StaticPool.h"

// Ketholm: four racers on one road of water, walls, planks and gaps. Each may change at any time into one of the forms that the level
// offers, and every form is fast somewhere and stuck elsewhere. Whoever enters the end piece first wins.
namespace Ketholm {

enum class EGameState { Ready, Battle, Over };
enum class ERoadType { Normal, Cliif, End, SinglePlank, Container, RockClimb, Elevator, ElevatorTop, Pool, PoolSteep, Slope };
enum class EBlockType { Rock, WoodBox };
enum class EControlType { Player, AI_1, AI_2, AI_3 };
enum class EPlayerType { None, Run, Plane, Boat, Wing, Zuandiji, Car, Bike, Max };  // the forms; Zuandiji is a drill
enum class EAIType { None, Bad, Normal, Good };

// What the templates are called, and which forms get past what.
struct GameDefine {
    using Forms = List<EPlayerType>;

#define KETHOLM_ART(file) "dezororevo/ketholm/art/prefab/" file ".prefab"
    static inline const std::string PREFAB_GAME = "dezororevo/ketholm/prefab/game.prefab";
    static inline const std::string PREFAB_KEY_ROAD_START = KETHOLM_ART("road/road_start");
    static inline const std::string PREFAB_KEY_ROAD_END = KETHOLM_ART("road/road_end");
    static inline const std::string PREFAB_KEY_ROAD_NORMAL0 = KETHOLM_ART("road/road_normal0");
    static inline const std::string PREFAB_KEY_ROAD_NORMAL1 = KETHOLM_ART("road/road_normal1");
    static inline const std::string PREFAB_KEY_ROAD_NORMAL2 = KETHOLM_ART("road/road_normal2");
    static inline const std::string PREFAB_KEY_ROAD_NORMAL3 = KETHOLM_ART("road/road_normal3");
    static inline const std::string PREFAB_KEY_ROAD_ELEVATOR = KETHOLM_ART("road/road_elevator");
    static inline const std::string PREFAB_KEY_ROAD_CLIIF = KETHOLM_ART("road/road_cliif");
    static inline const std::string PREFAB_KEY_ROAD_CONTAINER = KETHOLM_ART("road/road_container");
    static inline const std::string PREFAB_KEY_ROAD_ROCKCLIMB = KETHOLM_ART("road/road_rockclimb");
    static inline const std::string PREFAB_KEY_ROAD_SINGLEPLANK = KETHOLM_ART("road/road_singleplank");
    static inline const std::string PREFAB_KEY_ROAD_POOL = KETHOLM_ART("road/road_pool");
    static inline const std::string PREFAB_KEY_ROAD_SLOPE = KETHOLM_ART("road/road_slope");
    static inline const std::string PREFAB_KEY_BLOCK_ROCKS = KETHOLM_ART("road/block_rocks");
    static inline const std::string PREFAB_KEY_BLOCK_WOODBOXES = KETHOLM_ART("road/block_woodboxes");
    static inline const std::string PREFAB_KEY_MODE_RUN = KETHOLM_ART("mode/mode_run");
    static inline const std::string PREFAB_KEY_MODE_PLANE = KETHOLM_ART("mode/mode_plane");
    static inline const std::string PREFAB_KEY_MODE_BOAT = KETHOLM_ART("mode/mode_boat");
    static inline const std::string PREFAB_KEY_MODE_WING = KETHOLM_ART("mode/mode_wing");
    static inline const std::string PREFAB_KEY_MODE_ZUANDIJI = KETHOLM_ART("mode/mode_zuandiji");
    static inline const std::string PREFAB_KEY_MODE_CAR = KETHOLM_ART("mode/mode_car");
    static inline const std::string PREFAB_KEY_MODE_BIKE = KETHOLM_ART("mode/mode_bike");
    static inline const std::string PREFAB_KEY_FX_BOAT_IN_WATER = KETHOLM_ART("fx/fx_boatinwater");
    static inline const std::string PREFAB_KEY_FX_BROKEN_ROCK = KETHOLM_ART("fx/fx_brokenrock");
    static inline const std::string PREFAB_KEY_FX_BROKEN_WOOD_BOX = KETHOLM_ART("fx/fx_brokenwoodbox");
    static inline const std::string PREFAB_KEY_FX_SUCCESS = KETHOLM_ART("fx/fx_success");
#undef KETHOLM_ART

    static const std::map<int, std::string> ROAD_DICT;   // by the ids of the level table
    static const std::map<int, std::string> BLOCK_DICT;  // by the id of the road that the block stands on
    static const std::map<EPlayerType, std::string> PLAYER_DICT;
    static const std::map<ERoadType, Forms> PERFECT_MATCH_DICT;  // who gets on there, the fastest first
    static const std::map<EBlockType, Forms> BLOCK_MATCH_DICT;   // who gets past it
    static constexpr int LastFlatRoad = 3;                       // ids 0 to 3 are plain ground
    static const int LAYER_ROAD_TRIGGER;                         // of the road pieces' triggers
    static const int LAYER_PLAYER_CONTROL;                       // of the racers
};

class StaticPool : public starter::LevelPool<StaticPool, LevelStatic> {};

// The whole numbers of a list with commas; the rest is skipped.
List<int> Numbers(const std::string& list);

}
