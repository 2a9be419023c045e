/*
 * Reads the fish and level tables from JSON, finds rows in them, and makes the records of the fish
 * in play. The tables have to be read first: until then the lookups come back null. A row is
 * shared by whoever looks it up, while an entity gets its values copied from the row, so that play
 * can change the entity and leave the table alone.
 */
#include "minigames/games/action/pembrovi/FishData.h"
#include "engine/data/deep-copy.h"
#include "engine/data/record.h"
#include "engine/math/usable.h"
#include "minigames/games/action/pembrovi/Toolbox.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::AnimationNameConst) { CONSTANTS(stand, attack, attack1, attack2) }
DESCRIBE(DezoroRevo::Pembrovi::AudioNameConst) {
    CONSTANTS(backgroundMusic, startMusic, eatMusic, dieMusic, ding, click, sucessMusic, loseMusic)
}
DESCRIBE(DezoroRevo::Pembrovi::GamePrefabNameConst) { CONSTANTS(FishTextView, FishAmature, MainFish) }
DESCRIBE(DezoroRevo::Pembrovi::GameMaterialNameConst) { CONSTANTS(waterwave) }
DESCRIBE(DezoroRevo::Pembrovi::FishType) { VALUES(Null, UpFish, MiddleFish, DownFish, BossFish) }

// Each list serves both a table row and the entity made from it, so the two describe the same
// columns. A name added here must be a member of both structs.
#define FISH_ROW fishID, fishType, name, initValue, speed, scall, textPosition, lifeTime
#define SCENE_ROW id, lockId, bgSound, bgImage, targetType, targetValue, initValue, startPoint, upFish, middleFish, downFish
DESCRIBE(DezoroRevo::Pembrovi::CsvFish) { FIELDS(FISH_ROW) }
DESCRIBE(DezoroRevo::Pembrovi::CsvFishScene) { FIELDS(SCENE_ROW) }
DESCRIBE(DezoroRevo::Pembrovi::CsvCoef) { FIELDS(coefId, param1, param2, param3, param4, param5) }
DESCRIBE(DezoroRevo::Pembrovi::DataManager, Object) {
    VIEWS(Instance)
    FIELDS(fishList, fishsceneList)
    STATE(isInit)
    METHODS(Init, GetFishSceneById, GetFishById, GetFishByGrade)
}
DESCRIBE(DezoroRevo::Pembrovi::Entity) {
    FIELDS(EntityId, EntityType)
    METHODS(InitFromJSON, ToString)
}
DESCRIBE(DezoroRevo::Pembrovi::FishEntity, DezoroRevo::Pembrovi::Entity) {
    FIELDS(FISH_ROW, csvFish, isMain, sordLayer, currentValue, createPosition, isAuto, fishStorey, isEat)
    METHODS(InitFromCsv, copyEntity)
}
DESCRIBE(DezoroRevo::Pembrovi::SceneEntity, DezoroRevo::Pembrovi::Entity) {
    FIELDS(SCENE_ROW, clickBtn)
    METHODS(InitFromCsv)
}
DESCRIBE(DezoroRevo::Pembrovi::DifficultyType) {}
DESCRIBE(DezoroRevo::Pembrovi::BasicAttribute) { METHODS(Dispose) }
DESCRIBE(DezoroRevo::Pembrovi::SysTipsData) { FIELDS(tipsKey, tipsPos, tipsValue) }
DESCRIBE(DezoroRevo::Pembrovi::FishFactory, Component) {
    FIELDS(fishLists)
    STATE(_fishEntitys, fishCount)
    METHODS(Init, GetFishEntity)
}
DESCRIBE(DezoroRevo::Pembrovi::FishBgImage, Component) { FIELDS(fishBg) }
DESCRIBE(DezoroRevo::Pembrovi::FishAudio, Component) { FIELDS(fishAuido) }

namespace DezoroRevo::Pembrovi {

void DataManager::Init(const std::string& jsonString) {
    if (isInit) return;
    const Json tables = Json::Parse(jsonString, "csv.json");
    JsonReading{.file = "csv.json"}.Members(this, classOf<DataManager>, tables);
    // Set last, so that a parse that throws leaves the tables open to another try.
    isInit = true;
}
SharedRef<CsvFishScene> DataManager::GetFishSceneById(const std::string& id) const {
    for (auto& scene : fishsceneList)
        if (scene && scene->id == id) return scene;
    return nullptr;
}
SharedRef<CsvFish> DataManager::GetFishById(const std::string& value) const {
    for (auto& fish : fishList)
        if (fish && fish->fishID == value) return fish;
    return nullptr;
}
// Keeps the last row that fits, so the forms must stand in rising order. With forms from 1, 10 and
// 30, a grade of 25 gives the one from 10, and a grade of 0 gives null.
SharedRef<CsvFish> DataManager::GetFishByGrade(int grade) const {
    SharedRef<CsvFish> form;
    for (auto& fish : fishList)
        if (fish && fish->initValue >= 1 && fish->fishType <= 1 && fish->initValue <= grade) form = fish;
    return form;
}

void Entity::InitFromJSON(const std::string& jsonString) {
    EntityId = Utilities::Utilities::GenerateRandomCode(6);
    JsonReading().Value(this, Kind(), Json::Parse(jsonString));
}
// Kind() is virtual, so a fish or a level is written by its own type's description and not by that
// of Entity.
std::string Entity::ToString() const { return ToJson(this, Kind()).Write(); }
void FishEntity::InitFromCsv(SharedRef<CsvFish> tWizard) { CopyLikeMembers(*this, *tWizard); }
SharedRef<FishEntity> FishEntity::copyEntity() const {
    auto copy = std::make_shared<FishEntity>(*this);
    copy->isEat = false;
    copy->isAuto |= timid;  // it may have been eaten in flight
    return copy;
}
void SceneEntity::InitFromCsv(SharedRef<CsvFishScene> scene) { CopyLikeMembers(*this, *scene); }

void FishFactory::Init(List<int> fishs) {
    _fishEntitys.clear();
    // The list is walked in pairs: 3, 2, 7, 1 makes two of fish 3 and then one of fish 7. An id at
    // the end without a count is passed over.
    for (int i = 0; i + 1 < fishs.count(); i += 2)
        for (int made = 0; made < Bounded(fishs[i + 1], 10'000); ++made) {
            auto fish = std::make_shared<FishEntity>();
            fish->InitFromCsv(DataManager::Instance()->GetFishById(std::to_string(fishs[i])));
            _fishEntitys.Add(fish);
        }
    fishCount = _fishEntitys.count();
}
// Hands the fish out in the order they were made, each one once. fishCount stays at the number
// made.
SharedRef<FishEntity> FishFactory::GetFishEntity() { return _fishEntitys.empty() ? nullptr : _fishEntitys.Take(0); }

}
