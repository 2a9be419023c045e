#include "minigames/kits/small/LevelFile.h"
#include "engine/data/text.h"

DESCRIBE(kits::lvInfo) {
    FIELDS(mName, mPosition, mRotation, mSacle)
    METHODS(formatV3, formatV2)
}
DESCRIBE(kits::LevelLoader, engine::Component) {
    FIELDS(baseAssetPath)
    STATE(assetMap, isLoading, isBuilt)
    METHODS(StartLoad, GameReSet, GameFail)
}
DESCRIBE(kits::LoadManager, engine::Component) { FIELDS(baseAssetPath) }
DESCRIBE(kits::LevelFileEntry, kits::LoggingEntry) { METHODS(SetStatePlaying, Success) }

namespace kits {

lvInfo::lvInfo(const std::string& name, Vector3 position, Vector3 rotation, Vector3 scale)
    : mName(name), mPosition(formatV3(position)), mRotation(rotation), mSacle(scale) {}

Vector3 lvInfo::formatV3(Vector3 position) {
    auto cut = [](float v) { return std::trunc(v * 100) * 0.01f; };
    return {cut(position.x), cut(position.y), cut(position.z)};
}

void LevelLoader::LoadLevel(Ref<tq::GameEntry> entry, const std::string& path) {
    entry->loader(path, [self = Ref(this), entry, path](Ref<Object> asset) {
        if (!self) return;
        try {
            auto file = As<TextAsset>(asset);
            if (!file) throw Error("no such asset: " + path);
            self->names_ = self->ReadFile(Json::Parse(file->text, path), {.file = path});
        } catch (const Error& e) {
            entry->StillLoads();
            return LogError(e.what());
        }
        self->assetMap.clear();
        for (auto& name : self->names_)
            entry->loader(self->PathOf(name), [self, name](Ref<Object> piece) {
                if (!self) return;
                self->assetMap[name] = As<Template>(piece);
                if (!self->assetMap[name]) LogError("no such asset: " + self->PathOf(name));
            });
        self->isLoading = true;
    });
}

std::string LevelLoader::PathOf(const std::string& name) const { return baseAssetPath + Lower(name) + ".prefab"; }

void LevelLoader::Update() {
    if (!isLoading || int(assetMap.size()) < names_.count()) return;
    LogInfo("加载结束");
    isLoading = false;
    OnLoaded();
}

bool LevelLoader::Complete() const {
    return std::ranges::all_of(assetMap, [](auto& piece) { return bool(piece.second); });
}

Ref<SceneObject> LevelLoader::Place(const lvInfo& info) {
    auto& piece = assetMap[info.mName];
    if (!piece) return nullptr;
    auto placed = Instantiate(piece, transform);
    placed->name(Replace(placed->name(), "(Clone)", ""));
    placed->transform->localPosition(info.mPosition);
    return placed;
}

void LoadManager::Awake() {
    auto root = GetComponent<LevelLoader>();
    if (root && !baseAssetPath.empty()) root->baseAssetPath = baseAssetPath;
}

// ---- the entry -------------------------------------------------------------------------------------------------------------------

void LevelFileEntry::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    root_ = nullptr;
}

void LevelFileEntry::LoadRoot(const std::string& path, bool playsAtOnce) {
    LoadTemplate(path, [this, playsAtOnce](Ref<Template> root) {
        BuildLevel(root);
        if (!gameObj) return;
        if (!playsAtOnce) StillLoads();
        root_ = gameObj->GetComponent<LevelLoader>();
        root_->StartLoad(levelId);
    });
}

void LevelFileEntry::Reset() {
    if (!Renew()) return;
    root_->enabled(true);
    if (root_->isBuilt) root_->GameReSet();
}

void LevelFileEntry::EndPlay() {
    if (!root_) return;
    if (root_->isBuilt) root_->GameFail();
    else root_->enabled(false);  // its pieces may all be there, and a level that stands could be won
}

}
