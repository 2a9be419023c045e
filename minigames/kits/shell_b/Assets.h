#pragma once
#include "engine/core/asset.h"

namespace engine {
class AudioClip;
class Material;
class ParticleSystem;
class RectTransform;
class Sprite;
}

// Where a game's templates are: below the object "Pool" of its root, which is switched off, in folders that are objects too.
namespace tessaly {
using namespace engine;

class Shell;

// Finds them by name. A missing one is logged and gives none.
class LocalAssetMgr {
public:
    explicit LocalAssetMgr(Shell& shell) : shell_(shell) {}
    Ref<Template> Load_UI(const std::string& name) const;                               // the window "UI/Win_NAME"
    Ref<Template> Load_Prefab(const std::string& name) const;                           // "Prefab/NAME"; NAME may hold a folder
    Ref<Template> Load_UIPrefab(const std::string& name) const;                         // "UI/NAME"
    Ref<Template> Load_Avatar(const std::string& name) const;                           // "Atlas/Avatar/NAME"
    Ref<Template> Load_Anim(const std::string& name) const;                             // "Atlas/Anim/NAME"
    Ref<Material> Load_Material(const std::string& name) const;                         // of the renderer on "Materials/NAME"
    Ref<Sprite> Load_UISprite(const std::string& pack, const std::string& name) const;  // of that on "Art/PACK/NAME"
    Ref<AudioClip> Load_Music(const std::string& name) const;                           // of the source on "Sound/NAME"
    Ref<TextAsset> Load_Text(const std::string& name) const;                            // of the DataProxy on "Data/NAME"
    // A table, through the host. The answer may come later, and with none.
    void Load_RefData(const std::string& name, std::function<void(Ref<TextAsset>)> callback) const;

private:
    Ref<SceneObject> Child(const std::string& path) const;
    Ref<Template> Found(const std::string& path, const std::string& error) const;
    Shell& shell_;
};

// Holds a text for Load_Text.
class DataProxy : public Component {
public:
    Ref<TextAsset> txtData;
};

// Copies of templates that are used again, the first returned first.
class ObjectPool {
public:
    explicit ObjectPool(Shell& shell) : shell_(shell) {}
    void Init();
    void Clear();  // with all that still lies below its root
    Ref<Transform> PoolTrans() const { return poolTrans; }

    // A copy of the template "Prefab/PATH/NAME", switched on; without a path of "Prefab/NAME". isReset puts it to its parent's origin.
    Ref<SceneObject> Get(const std::string& path, const std::string& name, bool isReset) { return Get(path, name, poolTrans, isReset); }
    Ref<SceneObject> Get(const std::string& path, const std::string& name, Ref<Transform> parentTrans, bool isReset);
    Ref<SceneObject> Get(const std::string& name, bool isReset) { return Get("", name, isReset); }
    Ref<SceneObject> Recycle(Ref<SceneObject> o, bool isResetParent);

private:
    Shell& shell_;
    Ref<Transform> poolTrans;                               // its root, during a level
    std::map<std::string, List<Ref<SceneObject>>> poolDic;  // what waits, by the name of the copies
    std::map<std::string, Ref<Template>> GODic;
};

// Effects from the folder "Particles". After its root's duration and lifetime each returns to the pool, which cuts its sound off. A type is
// an enumeration's value that is called like its template; None gives none.
class ParticleMgr {
public:
    explicit ParticleMgr(Shell& shell) : shell_(shell) {}
    template<class Type> Ref<SceneObject> CreateParticle(Type type, Vector3 position) { return Create(EnumName(type), {}, position); }
    template<class Type> Ref<SceneObject> CreateParticle(Type type, Ref<Transform> parent, Vector3 localPosition) {
        return Create(EnumName(type), parent, localPosition);
    }
    template<class Type> Ref<SceneObject> CreateParticle(Type type, Vector2 anchoredPosition, Ref<RectTransform> parent) {
        return CreateOnScreen(EnumName(type), anchoredPosition, parent);
    }

private:
    Ref<SceneObject> Create(const std::string& name, Ref<Transform> parent, Vector3 position);
    Ref<SceneObject> CreateOnScreen(const std::string& name, Vector2 position, Ref<RectTransform> parent);
    Ref<SceneObject> Get(const std::string& name, Ref<Transform> parent);
    Shell& shell_;
};

// Plays an effect once and returns it to the pool.
class RecycleParticle : public Component {
public:
    Ref<ParticleSystem> ps;

    void Awake() override;
    void OnEnable() override;
    void Play(Shell& shell);
    void Recycle();

private:
    static Routine RecycleAfter(Ref<RecycleParticle> effect, float seconds);
    Shell* shell_ = nullptr;
    RoutineHandle playing;
};

}
