#include "minigames/games/aim_and_shoot/ricochet/PemoskiEnter.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"
#include "minigames/host/language/TinyLang.h"
#include <charconv>

using namespace engine;

DESCRIBE(Pemoski::CSVABData) { FIELDS(LevelID, BulletCount, BulletReflectCount) }
DESCRIBE(Pemoski::CSVDataLoader, Object) {
    STATE(CSVDataList)
    METHODS(LoadCSVData)
}
DESCRIBE(Pemoski::PemoskiEnter, tq::GameEntry) {
    STATE(isGameOver)
    VIEWS(currentLevelID)
    METHODS(Finish)
    METHOD(Instance, [] { return Pemoski::PemoskiEnter::Instance(); })
}

namespace Pemoski {

using TinyStaticData::TinyLang;

// ---- the level table -------------------------------------------------------------------------------------------------------------

static List<std::string> Split(const std::string& text, char at) {
    List<std::string> parts;
    for (size_t from = 0;;) {
        size_t end = text.find(at, from);
        parts.push_back(text.substr(from, end - from));
        if (end == text.npos) return parts;
        from = end + 1;
    }
}

// Lines end with a carriage return; what follows the last one isn't read. A header names the fields.
void CSVDataLoader::LoadCSVData(Ref<TextAsset> asset) {
    auto lines = Split(asset->text, '\r');
    auto header = Split(lines[0], ',');
    for (size_t i = 1; i + 1 < lines.size(); ++i) {
        auto cells = Split(lines[i], ',');
        auto& row = CSVDataList.emplace_back();
        for (size_t k = 0; k < header.size(); ++k) {
            auto* field = classOf<CSVABData>.Ready().FindField(header[k]);
            if (!field) continue;
            std::string cell = k < cells.size() ? cells[k] : "";
            cell.erase(0, cell.find_first_not_of(" \t\n"));
            cell.erase(cell.find_last_not_of(" \t\n") + 1);
            int value = 0;
            auto [end, error] = std::from_chars(cell.data() + cell.starts_with('+'), cell.data() + cell.size(), value);
            if (error != std::errc() || end != cell.data() + cell.size()) {
                LogError(Format("{}: line {} has no number for {}", asset->path, i + 1, header[k]));
                value = 0;
            }
            *static_cast<int*>(field->Address(&row)) = value;
        }
    }
}

// ---- the entry -------------------------------------------------------------------------------------------------------------------

std::string PemoskiEnter::LevelPath(int level) const { return Format("dezororevo/pemoski/prefab/levelprefab/levelenter_{}.prefab", level); }

void PemoskiEnter::Open(int level, tq::Loader load, tq::Messager report) {
    isGameOver = false;
    GameEntry::Open(level, std::move(load), std::move(report));
    Physics2D::IgnoreLayerCollision(12, 14);                   // the living walk through corpses
    auto table = tq::Singleton<CSVDataLoader>::Instance();
    if (table->CSVDataList.empty()) Load<TextAsset>("dezororevo/pemoski/data/pemoskidata.csv", [table](auto t) { table->LoadCSVData(t); });
    TinyLang::Init();
    loader(TinyLang::GetAbPath("pemoski"), [this](Ref<Object> asset) {
        if (auto t = As<TextAsset>(asset)) {
            TinyLang::ParserLangText(t->text);
            LogWarning("^^^^^^" + t->text);
        }
        LoadTemplate(LevelPath(levelId), [this](auto t) { BuildLevel(t); });
    });
}

void PemoskiEnter::End(bool won) {
    if (std::exchange(isGameOver, true)) return;
    if (auto level = LevelGameController::instance) level->isGameOver = true;
    GameEntry::Finish(won);
}

void PemoskiEnter::Reset() {
    isGameOver = true;
    if (auto level = LevelGameController::instance) level->isGameOver = true;
    GameEntry::Reset();
}
void PemoskiEnter::Pause() {
    GameEntry::Pause();
    StopTime();
}
void PemoskiEnter::Resume() {
    GameEntry::Resume();
    GoOn();
}
void PemoskiEnter::Close() {
    if (!EndSession()) return;
    Destroy(std::exchange(gameObj, nullptr));
    messager.Try("Close", {});
    if (!open()) state = tq::GAME_STATE::NONE;                 // the host may have opened the next level inside the message
}

}
