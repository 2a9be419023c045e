#include "minigames/kits/component/Refer.h"
#include "minigames/host/base/LuaBase.h"

DESCRIBE(trelm::TrelmLoadingRefer) { FIELDS(loaded) }

namespace trelm {

// Scripts don't say whose a reference is, but only one game is open at a time.
static const Copy& OpenCopy() {
    for (const Copy* copy : Copy::All())
        if (copy->hub) return *copy;
    throw Error("no game is open that could resolve a reference");
}

Ref<Object> TrelmReferObject::Refer() const { return Refer(OpenCopy()); }
void TrelmReferObject::Refer(Ref<Object> asset) { this->*Place(OpenCopy()) = std::move(asset); }

static Routine Resolve(ReferObject refer, TrelmReferObject::Handler handler) {  // which no script may hold meanwhile
    co_await refer->InitReferAsync(OpenCopy(), handler);
}

}

DESCRIBE(trelm::TrelmReferObject) {
    using namespace trelm;
    FIELDS(name, assetBundleExtra, assetBundlePath, guid, notRealRefer, _realRefer)
    STATE(_guidRefer, isLoaded)
    ALIAS(guild, guid)
    MakeProperty<Self>(c, "Refer", Field::View, Overload<Self, Ref<Object>() const>(&Self::Refer),
                       Overload<Self, void(Ref<Object>)>(&Self::Refer), 0);
    METHOD(InitRefer, [](const ReferObject& self, Self::Handler handler) { self->InitRefer(OpenCopy(), handler); })
    METHOD(InitRefer,
           [](const ReferObject& self, LoadingRefer loading, Self::Handler handler) { self->InitRefer(OpenCopy(), handler, loading); })
    METHOD(InitReferAndGen, [](const ReferObject& self, LoadingRefer loading, Callback<void(Ref<SceneObject>)> handler) {
        self->InitReferAndGen(OpenCopy(), loading, handler);
    })
    METHOD(InitReferAsync, [](const ReferObject& self, Self::Handler handler) { return std::make_shared<Routine>(Resolve(self, handler)); })
    METHOD(GetRefer, [](const ReferObject& self, const Class* c) { return self->GetRefer(OpenCopy(), c ? *c : classOf<Object>); })
}
DESCRIBE(trelm::ReferList, engine::DataAsset) {}
DESCRIBE(trelm::TrelmReferSo, trelm::ReferList) { FIELDS(list) }
DESCRIBE(trelm::TrelmReferRecordsSo, trelm::ReferList) {
    FIELDS(list)
    METHODS(GetAssetBundlePath)
}
DESCRIBE(trelm::TrelmReferCollection::Data) {
    FIELDS(key, sceneObject)
    ALIAS(gameObject, sceneObject)
}
DESCRIBE(trelm::TrelmReferCollection, engine::Component) {
    FIELDS(data)
    METHODS(GetObject)
    METHOD(Get, [](engine::Ref<Self> self, const std::string& key) { return self->GetObject(key); })
    METHOD(Bind, [](engine::Ref<Self> self, engine::LuaTable luaInstance) {
        for (auto& entry : self->data) luaInstance.Set(entry.key, self->GetObject(entry.key));
    })
}
DESCRIBE(trelm::TrelmDontDestroyOnLoad, engine::Component) {}

namespace trelm {

Routine TrelmLoadingHelper::WaitAllLoaded(std::string debug) {
    auto loaded = [&] { return int(std::ranges::count_if(loadingList, [](auto& load) { return load->loaded; })); };
    auto tell = [&] {
        const std::string share = loadingList.empty() ? "NaN" : Format("{:.2f}", float(loaded()) / float(loadingList.count()));
        LogInfo(Format("{} :Loading Progeress : {}", debug, share));
    };
    tell();
    while (loaded() < loadingList.count()) {
        if (debug.empty() && Time::frameCount() % 60 == 1) tell();
        co_await NextFrame();
    }
    loadingList.clear();
}

void TrelmReferObject::InitRefer(const Copy& copy, Handler handler, LoadingRefer loading) {
    auto handOver = [this, alive = std::weak_ptr(life_.held), handler, loading](Ref<Object> asset) {
        if (alive.expired()) return;
        if (loading) loading->loaded = true;
        isLoaded = true;
        if (notRealRefer) _guidRefer = asset;
        handler.Try(asset);
    };
    if (!notRealRefer) return handOver(_realRefer);
    if (!copy.old) return;
    tq::MiniGameBase::LoadMgr::Instance()->LoadAsset(assetBundlePath, [handOver, path = assetBundlePath](Ref<Object> asset) {
        if (asset) handOver(asset);
        else LogError("no such asset: " + path);
    });
}

void TrelmReferObject::InitReferAndGen(const Copy& copy, LoadingRefer loading, Callback<void(Ref<SceneObject>)> handler) {
    InitRefer(
        copy, [handler](Ref<Object> asset) { handler.Try(Instantiate(As<Template>(asset))); }, loading);
}

Routine TrelmReferObject::InitReferAsync(const Copy& copy, Handler handler) {
    isLoaded = false;
    InitRefer(copy, handler);
    if (!notRealRefer) co_await NextFrame();
    while (!isLoaded) co_await NextFrame();
}

Ref<Object> TrelmReferObject::GetRefer(const Copy& copy, const Class& c) {
    if (!Refer(copy)) InitRefer(copy);
    const auto asset = Refer(copy);
    if (!asset) LogError("not loaded : " + name);
    if (!asset || asset->type().Is(c)) return asset;
    const auto prefab = As<Template>(asset);
    return prefab ? Ref<Object>(prefab->GetComponent(c)) : nullptr;
}

List<ReferObject> TrelmReferSo::Records() const {
    List<ReferObject> records;
    for (auto& asset : list) {
        if (!asset) continue;
        auto& record = records.emplace_back(std::make_shared<TrelmReferObject>());
        record->name = asset->name();
        record->_realRefer = asset;
    }
    return records;
}

std::optional<std::string> TrelmReferRecordsSo::GetAssetBundlePath(const std::string& name) const {
    for (auto& record : list)
        if (record->name == name) return record->assetBundlePath;
    return std::nullopt;
}

Ref<Object> TrelmReferCollection::GetObject(const std::string& key) const {
    auto found = std::ranges::find(data, key, &Data::key);
    return found == data.end() ? nullptr : found->sceneObject;
}

}
