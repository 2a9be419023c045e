#include "minigames/games/aim_and_shoot/ricochet/PemoskiEnter.h"
#include "engine/data/text.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/host/language/TinyLang.h"

using namespace engine;

DESCRIBE(Pemoski::CSVDataLoader::CSVABData) { FIELDS(LevelID, BulletCount, BulletReflectCount) }
DESCRIBE(Pemoski::CSVDataLoader, Object) {
    STATE(CSVDataList)
    VIEWS(Instance)
    METHODS(LoadCSVData)
}
DESCRIBE(Pemoski::RicochetEnter, tq::GameEntry) { STATE(currentLevelID, ignorePhysic2DLayer12_14) }
DESCRIBE(Pemoski::PemoskiEnter, Pemoski::RicochetEnter) {
    STATE(isGameOver)
    VIEWS(Instance)
    METHODS(Finish)
}

namespace Pemoski {

// Lines end with a carriage return; what follows the last one isn't read. A header names the fields.
void CSVDataLoader::LoadCSVData(Ref<TextAsset> asset) {
    auto lines = Split(asset->text, "\r");
    if (!Trim(lines.Last()).empty()) LogError(Format("{}: line {} isn't read: each must end with CR LF", asset->path, lines.count()));
    for (int i = 1; i + 1 < lines.count(); ++i) {
        auto header = Split(lines[0], ","), cells = Split(lines[i], ",");
        auto& row = CSVDataList.emplace_back();
        for (int k = 0; k < header.count(); ++k) {
            auto* field = classOf<CSVABData>.Ready().FindField(header[k]);
            if (!field) continue;
            auto number = ToInteger(k < cells.count() ? cells[k] : "");
            if (number && std::in_range<int>(*number)) *static_cast<int*>(field->Address(&row)) = int(*number);
            else LogError(Format("{}: line {} has no number for {}", asset->path, i + 1, header[k]));
        }
    }
}

// ---- both games ----------------------------------------------------------------------------------------------------------------

std::string RicochetEnter::LevelPath(int level) const {
    return Format("dezororevo/{}/prefab/levelprefab/levelenter_{}.prefab", folder(), level);
}

void RicochetEnter::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    currentLevelID = level;
    ignorePhysic2DLayer12_14 = Physics2D::GetIgnoreLayerCollision(12, 14);
    Physics2D::IgnoreLayerCollision(12, 14);  // the living walk through corpses
    if (!table()->CSVDataList.empty()) return;
    Load<TextAsset>(Format("dezororevo/{}/data/{}data.csv", folder(), folder()), [this](auto text) { table()->LoadCSVData(text); });
}
void RicochetEnter::LoadLevel() {
    LoadTemplate(LevelPath(currentLevelID), [this](auto level) { BuildLevel(level); });
}

void RicochetEnter::Pause() {
    GameEntry::Pause();
    StopTime();
}
void RicochetEnter::Resume() {
    GameEntry::Resume();
    GoOn();
}
void RicochetEnter::Close() {
    if (!EndSession()) return;
    RemoveLevel();
    messager.Try("Close", {});
    if (!open()) ShowState(tq::GAME_STATE::NONE);  // the host may have opened the next level inside the message
}

// ---- this one ------------------------------------------------------------------------------------------------------------------

void PemoskiEnter::Open(int level, tq::Loader load, tq::Messager report) {
    isGameOver = false;
    RicochetEnter::Open(level, std::move(load), std::move(report));
    TinyStaticData::TinyLang::Load(loader, folder(), [this](auto texts) {
        if (texts) LogWarning("^^^^^^" + texts->text);
        LoadLevel();
    });
}

void PemoskiEnter::EndPlay() {
    isGameOver = true;
    if (auto level = LevelGameController::instance) level->isGameOver = true;
}
void PemoskiEnter::Finish() {
    if (isGameOver) return;
    EndPlay();
    Report(true);
}
void PemoskiEnter::Reset() {
    EndPlay();
    GameEntry::Reset();
}

}
