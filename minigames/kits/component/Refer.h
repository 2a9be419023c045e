#pragma once
#include "minigames/kits/component/TrelmGame.h"

// How content names assets, and the wait until they are there.
namespace trelm {

struct TrelmLoadingRefer {
    bool loaded = false;
};
using LoadingRefer = std::shared_ptr<TrelmLoadingRefer>;

// Counts loads, for one wait.
class TrelmLoadingHelper {
public:
    List<LoadingRefer> loadingList;  // empty once all have come

    LoadingRefer NewLoadingRefer() { return loadingList.emplace_back(std::make_shared<TrelmLoadingRefer>()); }
    Routine WaitAllLoaded(std::string debug = "");
};

// Names an asset: it holds it, or with `notRealRefer` it doesn't, and in an old copy asks the host for it each time. An asset that
// the host lacks is logged, and nothing follows. Fields hold it as a ReferObject.
class TrelmReferObject {
public:
    using Handler = Callback<void(Ref<Object>)>;
    std::string name, assetBundleExtra, assetBundlePath, guid;  // the old copies write `guild`
    bool notRealRefer = false, isLoaded = false;
    Ref<Object> _realRefer, _guidRefer;  // held, and loaded

    Ref<Object> Refer(const Copy& copy) const { return this->*Place(copy); }
    bool operator==(const TrelmReferObject& o) const { return name == o.name && assetBundlePath == o.assetBundlePath && guid == o.guid; }

    void InitRefer(const Copy& copy, Handler handler = {}, LoadingRefer loading = {});
    void InitReferAndGen(const Copy& copy, LoadingRefer loading, Callback<void(Ref<SceneObject>)> handler);  // hands over an instance
    Routine InitReferAsync(const Copy& copy, Handler handler);
    template<class T> Ref<T> GetRefer(const Copy& copy) { return As<T>(GetRefer(copy, classOf<T>)); }  // of a template: its component
    Ref<Object> GetRefer(const Copy& copy, const Class& c);

    // For scripts: in the game that is open.
    Ref<Object> Refer() const;
    void Refer(Ref<Object> asset);

private:
    Ref<Object> TrelmReferObject::*Place(const Copy& copy) const {
        return notRealRefer && copy.old ? &TrelmReferObject::_guidRefer : &TrelmReferObject::_realRefer;
    }
    struct Lifeline {  // each record has its own: an answer that outlasts it is dropped
        std::shared_ptr<char> held = std::make_shared<char>();
        Lifeline() = default;
        Lifeline(const Lifeline&) {}
        Lifeline& operator=(const Lifeline&) { return *this; }
    } life_;
};
using ReferObject = SharedRef<TrelmReferObject>;

// A list of assets, as the pools are made from.
class ReferList : public DataAsset {
public:
    virtual List<ReferObject> Records() const = 0;
};
class TrelmReferSo : public ReferList {
public:
    List<Ref<Object>> list;
    List<ReferObject> Records() const override;  // named after the assets
};
// What the old copies call TrelmReferSo.
class TrelmReferRecordsSo : public ReferList {
public:
    List<ReferObject> list;
    List<ReferObject> Records() const override { return list; }
    std::optional<std::string> GetAssetBundlePath(const std::string& name) const;
};

// Objects under keys; of two equal keys the first holds.
class TrelmReferCollection : public Component {
public:
    struct Data {
        std::string key;
        Ref<Object> sceneObject;
    };
    List<Data> data;

    Ref<Object> GetObject(const std::string& key) const;
    template<class T> Ref<T> Get(const std::string& key) const { return As<T>(GetObject(key)); }
};

class TrelmDontDestroyOnLoad : public Component {
public:
    void Awake() override { KeepAcrossScenes(object); }
};

}
