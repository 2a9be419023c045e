/*
 * Packs a level's pieces into records and builds them again from their templates.
 * TrelmLevel::ToData has each piece write its record and then destroys it; FromData makes a copy
 * of the template for each record and lets the copy take on the recorded state. The flag isDataing
 * tells which of the two forms the level is in, and both methods go by it.
 */
#include "minigames/games/component_games/tromvikel/Snapshot.h"
#include "engine/data/codec.h"

DESCRIBE(DezoroRevo::Tromvikel::Level::TrelmLevelObjectData) { FIELDS(refer, groupType, isActive, pos, rota, scale, objTag) }
DESCRIBE(DezoroRevo::Tromvikel::Level::TrelmLevelObject, trelm::TrelmMono) {
    FIELDS(refer, objTag)
    METHODS(ToData, FromData)
}
DESCRIBE(DezoroRevo::Tromvikel::Level::TrelmLevelGroup, trelm::TrelmMono) { FIELDS(groupType) }
DESCRIBE(DezoroRevo::Tromvikel::Level::TrelmLevel, engine::Component) {
    FIELDS(isDataing, isCopied, LevelObjects, groups, levelGuid, onToData, onFromData)
    STATE(allLevelObject)
    METHODS(ScanLevelObjectsRuntime, ToData, FromData)
}

namespace DezoroRevo::Tromvikel::Level {

std::shared_ptr<TrelmLevelObjectData> TrelmLevelObject::ToData() {
    const auto group = GetComponentInParent<TrelmLevelGroup>();
    return std::make_shared<TrelmLevelObjectData>(TrelmLevelObjectData{refer, group ? group->groupType : "", object->activeSelf(),
                                                                       transform->position(), transform->rotation(),
                                                                       transform->localScale(), objTag});
}

void TrelmLevelObject::FromData(Ref<TrelmLevel> trelmLevel, SharedRef<TrelmLevelObjectData> dt) {
    transform->SetPlace(dt->pos, dt->rota);
    transform->localScale(dt->scale);
    object->SetActive(dt->isActive);
    refer = dt->refer;
    objTag = dt->objTag;
    // A piece whose group type is not found hangs directly under the level. Where several groups
    // share a type, the first one takes it.
    Ref<Transform> parent = trelmLevel->transform;
    for (auto& group : trelmLevel->groups)
        if (group && group->groupType == dt->groupType) {
            parent = group->transform;
            break;
        }
    transform->SetParent(parent);
}

List<Ref<TrelmLevelObject>> TrelmLevel::Pieces() const {
    auto all = GetComponentsInChildren<TrelmLevelObject>(true);
    // A destroyed piece can still be found among the children for a while, so those that are on
    // their way out are dropped here.
    std::erase_if(all, [](auto& piece) { return piece->dying(); });
    return all;
}

void TrelmLevel::ScanLevelObjectsRuntime() {
    allLevelObject.clear();
    // Pieces without a template share the empty name. The table is not kept up to date by ToData
    // or FromData, so it needs a new scan after either.
    for (auto& piece : Pieces()) allLevelObject[piece->refer ? piece->refer->name : ""].Add(piece);
}

void TrelmLevel::ToData() {
    // While the pieces are put away, the records are all that is left of them, and the list is
    // cleared below. If the pieces are in place, this call returns at once.
    FromData();  // so that no record is lost
    onToData();
    groups = GetComponentsInChildren<TrelmLevelGroup>(true);
    LevelObjects.clear();
    for (auto& piece : Pieces()) {
        if (piece->dying()) continue;  // it lay in another one
        LevelObjects.Add(piece->ToData());
        Destroy(piece->object);
    }
    isDataing = true;
    levelGuid = Guid();
}

void TrelmLevel::FromData() {
    // Without this, a second call would place every piece twice, as the records stay in the list
    // after use.
    if (!isDataing) return;
    onFromData();
    // Must come before the loop, because each new piece looks for its parent in this list.
    groups = GetComponentsInChildren<TrelmLevelGroup>(true);
    for (auto& record : LevelObjects) {
        const auto original = record->refer ? As<SceneObject>(record->refer->Refer(tromvikel)) : nullptr;
        const auto piece = original ? original->GetComponent<TrelmLevelObject>() : nullptr;
        if (piece) Instantiate(piece)->FromData(this, record);
        else LogError("no such go : " + (record->refer ? record->refer->name : ""));
    }
    isDataing = false;
}

}
