/*
 * Loads the level table and the board, and starts the level that was asked for. Open requests the
 * assets not yet held, Build fills the table if it is empty and creates the board, and InitBoard
 * hands it the level's row. Reset goes through InitBoard again, without loading or building anew.
 */
#include "minigames/games/casual/pindleso/PindlesoEnter.h"
#include "engine/core/begins-anew.h"
#include "minigames/games/casual/pindleso/LevelEnter.h"

DESCRIBE(PindlesoEnter::MapSheet) {
    FIELDS(Id, Maps)
    METHODS(Get, GetDictionary)
}
DESCRIBE(PindlesoEnter::SerializableSet, engine::DataAsset) { FIELDS(Maps) }
DESCRIBE(PindlesoEnter::PindlesoEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATE(iCurLevelID)
    METHODS(Win, GetSprite)
}

namespace PindlesoEnter {

constexpr const char* AtlasPath = "dezororevo/pindleso/prefab/atlas/pdatlas.spriteatlas";
constexpr const char* ConfigPath = "dezororevo/pindleso/prefab/config/serializableset.asset";
constexpr const char* BoardPath = "dezororevo/pindleso/prefab/levelcomponents/minigame.prefab";

static MapSheet::Dictionary dictionary;
static const BeginsAnew levels(dictionary);

MapSheet::Dictionary& MapSheet::GetDictionary() { return dictionary; }

// An unknown id gives an empty reference, so Build tests it before InitBoard reads Maps through
// it.
SharedRef<MapSheet> MapSheet::Get(uint32_t id) {
    auto found = dictionary.find(id);
    return found == dictionary.end() ? SharedRef<MapSheet>() : found->second;
}

// Expects an empty table, as ids already in it would count as duplicates.
bool Deserializer::Deserialize(const SerializableSet& set) {
    for (auto& sheet : set.Maps) {
        if (dictionary.emplace(sheet.Id, std::make_shared<MapSheet>(sheet)).second) continue;
        LogError(Format("{}: level {} stands twice", ConfigPath, sheet.Id));
        // Build takes a table with entries for a complete one, so a half-filled one must not
        // remain.
        dictionary.clear();
        return false;
    }
    return true;
}

void PindlesoEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    // Stored before loading, because the callback and the board's Awake read it.
    iCurLevelID = level;
    List<std::string> paths;
    if (!atlas) paths.Add(AtlasPath);
    if (!configSet) paths.Add(ConfigPath);
    paths.Add(BoardPath);
    LoadAssets(
        [this](const Assets& assets) {
            if (!atlas) atlas = As<SpriteAtlas>(assets.at(AtlasPath));
            if (!configSet) configSet = As<SerializableSet>(assets.at(ConfigPath));
            Build(As<Template>(assets.at(BoardPath)));
        },
        paths);
}

void PindlesoEnter::Build(Ref<Template> level) {
    // The set is needed only while the table is empty; once filled, the table alone is enough.
    const bool filled = !dictionary.empty();  // the host may have taken the set back since
    if (!level || (!filled && !configSet)) return LogError(Format("no such asset: {}", level ? ConfigPath : BoardPath));
    if (!filled && !Deserializer::Deserialize(*configSet)) return;
    if (!MapSheet::Get(iCurLevelID)) return NoSuchLevel();
    BuildLevel(level);
    if (!gameObj) return;
    levelEnter = gameObj->GetComponent<LevelEnter>();
    InitBoard();
}

void PindlesoEnter::InitBoard() {
    // A row whose text is no board ends in StillLoads.
    if (!levelEnter->Init(iCurLevelID, MapSheet::Get(iCurLevelID)->Maps)) StillLoads();
}

void PindlesoEnter::Reset() {
    if (Renew()) InitBoard();
}

void PindlesoEnter::TearDown() {
    // Makes the next Open request the atlas again; configSet is not dropped here.
    atlas = nullptr;
    LoggingEntry::TearDown();
}

}
