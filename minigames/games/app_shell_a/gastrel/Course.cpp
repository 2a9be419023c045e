#include "minigames/games/app_shell_a/gastrel/Course.h"
#include "engine/data/text.h"
#include "engine/physics/physics.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/Units.h"

// clang-format off
DESCRIBE(GastrelEnter::MapCellType) {
    VALUES(Pattern_Tuto, Bridge, _Pattern_Start, Pattern_Easy, Pattern_Medium, Pattern_Hard, Pattern_LONG, Pat_CORNER, Pat_DANGER, Pat_STOP,
           Pat_TELE, Pattern_BOSS, Pat_ARROW_Easy, Pat_ARROW_LONG, Pat_APPEAR)
}
// clang-format on
DESCRIBE(GastrelEnter::LevelInfoConfig, shella::BaseConfig) {}
DESCRIBE(GastrelEnter::ScenesInfo, engine::Component) {
    FIELDS(levelInfoConfig)
    STATE(lv_id_Name, groundColorId, stageHeight)
    STATICS(instance)
    METHODS(Init)
}
DESCRIBE(GastrelEnter::MapItem, engine::Component) { FIELDS(type, h, offX, dimianPoss) }
DESCRIBE(GastrelEnter::ConfettiTrigger, engine::Component) {
    FIELDS(ConfettiWithSticks)
    METHODS(Reset)
}
DESCRIBE(GastrelEnter::GroundInfo, engine::Component) {
    FIELDS(endEntrance)
    STATICS(instance)
    METHODS(FreshEndEntrance)
}
DESCRIBE(GastrelEnter::EndExit, engine::Component) {
    FIELDS(endFx, endFx1, boxFx, bottomMesh)
    STATICS(instance)
    METHODS(Reset, ShowBoxFx)
}

namespace GastrelEnter {

constexpr int EntranceLength = 30, StraightLength = 7, TilesPerStraight = 5;

// ---- the level's row -------------------------------------------------------------------------------------------------------------

LevelInfo LevelInfoConfig::Read(shella::Row row) const {
    LevelInfo info{.id = row.Number(0)};
    for (auto& cell : Split(row.Text(1), ";")) {
        const List<std::string> parts = Split(cell, ",");
        const shella::Row segment{parts};
        const auto type = MapCellType(segment.Number(0));
        if (!EnumName(type)) throw Error(Format("there is no family {} of segments", segment.Text(0)));
        info.mapStrs.Add({type, segment.Text(1), segment.Number(2) == 1});
    }
    info.multiCount = row.Number(2);
    info.stageHeight = row.Number(3);
    info.groundColor = row.Number(4);
    info.avatorColor = row.Number(5);
    return info;
}

const LevelInfo* LevelInfoConfig::GetInfo(int id) const {
    return Config::GetInfo(id > infos.count() && !infos.empty() ? (id - 1) % infos.count() + 1 : id);
}

Routine ScenesInfo::OutTime() {
    co_await Seconds(0.05);
    Init();
}

void ScenesInfo::Init() {
    constexpr int CyclesFrom = 30;  // past the last level the log's names begin again there
    auto& data = AppData::instance();
    const int level = data.lv_Id;
    lv_id_Name = Format("Lv_{}", level > data.maxLv ? (level - CyclesFrom - 1) % (data.maxLv - CyclesFrom) + CyclesFrom + 1 : level);
    LogInfo("关卡..." + lv_id_Name);
    if (auto* row = levelInfoConfig->GetInfo(level)) {
        groundColorId = row->groundColor;
        stageHeight = row->stageHeight;
        GroundInfo::instance->Init(*row);
    }
}

// ---- building --------------------------------------------------------------------------------------------------------------------

void GroundInfo::Init(const LevelInfo& row) {
    for (auto& segment : std::exchange(tempMaps, {})) segment->SetActive(false);
    for (auto& trigger : GetComponentsInChildren<ConfettiTrigger>(true)) trigger->Reset();
    offZ = offX = 0;
    stageHeight = row.stageHeight;
    for (auto& cell : row.mapStrs) {
        const auto segment = transform->Find(Format("{}_{}", EnumName(cell.type), cell.str));
        if (!segment) continue;
        segment->object->SetActive(true);
        segment->position({float(offX), 0, float(offZ)});
        segment->localScale({cell.isRot ? -1.f : 1.f, 1, 1});
        auto item = segment->GetComponent<MapItem>();
        offZ += item->h;
        offX += item->offX;
        item->InitDiMian();
        if (tempMaps.empty()) PlayerControl::instance->StandAt(segment->Find("PlayerStartPos")->position());
        tempMaps.Add(segment->object);
    }
    endEntrance[0]->SetActive(true);
    endEntrance[0]->transform->position({float(offX), 0, float(offZ)});
    offZ += EntranceLength;
    multiCount = 0;
    AddStraights(row.multiCount);
    endEntrance[1]->SetActive(true);
    PlacePlatform();
}

void GroundInfo::AddStraights(int count) {
    for (; count > 0; --count, offZ += StraightLength)
        LineStraightPool::instance->CreateItem(0, transform, {float(offX), 0, float(offZ)}, multiCount++);
}

void GroundInfo::PlacePlatform() { endEntrance[1]->transform->position({float(offX), float(stageHeight) * TileHeight, float(offZ)}); }

void GroundInfo::FreshEndEntrance(int addNum) {
    const int tiles = addNum + stageHeight;
    stageHeight = tiles % TilesPerStraight;
    AddStraights(tiles / TilesPerStraight);
    PlacePlatform();
    ScenesInfo::instance->stageHeight = stageHeight;
}

void MapItem::InitDiMian() {
    if (type == MapCellType::Bridge) {
        for (auto& hole : GetComponentsInChildren<CubeHoleNEW>(true)) hole->Reset();
        return;
    }
    for (auto& [x, z, alongZ, count] : dimianPoss)
        for (int i = 0; float(i) < count; ++i)
            DimianPool::instance->CreateItem(0, transform, {alongZ == 0 ? x + float(i) : x, 0.1f, alongZ == 0 ? z : z + float(i)});
}

// ---- confetti and the end --------------------------------------------------------------------------------------------------------

void ConfettiTrigger::Reset() {
    for (auto& confetti : ConfettiWithSticks) confetti->SetActive(false);
}

void ConfettiTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != "Player") return;
    PlaySound(SoundId::LevelComplete);
    for (auto& confetti : ConfettiWithSticks) confetti->SetActive(true);
}

void EndExit::Floor(Color color) { bottomMesh->material()->color(color); }

void EndExit::Reset() {
    StopAllRoutines();
    for (auto& effect : {boxFx, endFx, endFx1}) effect->SetActive(false);
    Floor(Color(0, 0, 0));
}

Routine EndExit::OnEnd() {
    Floor(Color(1, 1, 1));
    co_await Seconds(0.5);
    endFx->SetActive(true);
    endFx1->SetActive(true);
    co_await Seconds(1.5);
    PlayerControl::instance->OnResult(true);
}

Routine EndExit::OnEndLittle() {
    co_await Seconds(0.01);
    PlayerControl::instance->OnResult(true);
}

}
