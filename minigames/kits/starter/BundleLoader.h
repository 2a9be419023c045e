#pragma once
#include "engine/core/engine.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include "engine/draw/material.h"

namespace starter {
using namespace engine;

// The assets that the host has loaded for a level, by short names. Game::folder is the game's folder, in lower case:
//
//     using BundleLoader = starter::BundleLoader<Kit>;
//     BundleLoader::AddLoadedObject(path, asset);                 as each one arrives
//     auto root = BundleLoader::LoadPrefab("GameRoot");           a new copy
template<class Game> class BundleLoader {
public:
    static inline const std::string mProName = Game::folder;
    static inline std::map<std::string, Ref<Object>> LoadedObject;

    static std::string FullPath(const std::string& name) { return "dezororevo/" + mProName + "/" + Lower(name); }
    static std::string PrefabPath(const std::string& name) { return "Prefab/" + name + ".prefab"; }
    static std::string ScriptableObjectPath(const std::string& name) { return "data/static/" + name + ".asset"; }
    static std::string MaterialPath(const std::string& name) { return "Art/Material/" + name + ".mat"; }
    static std::string SubBattlePath(const std::string& name) { return "assetbundle/" + name + ".prefab"; }
    static std::string PrefabFullPath(const std::string& name) { return FullPath(PrefabPath(name)); }

    static void AddLoadedObject(const std::string& name, Ref<Object> obj) {    // the first one stays
        static const AtStage stopping(Stage::Stopping, Clear);
        LoadedObject.emplace(FullPath(name), obj);
    }
    static void Clear() { LoadedObject.clear(); }
    static Ref<Object> LoadObject(const std::string& key) {
        auto i = LoadedObject.find(key);
        if (i != LoadedObject.end() && i->second) return i->second;
        LogInfo("not use cache " + key);
        return {};
    }

    static Ref<Template> Load(const std::string& path) { return As<Template>(LoadObject(Lower(path))); }
    static Ref<SceneObject> LoadPrefab(const std::string& name, bool needParentPath = true) {
        auto t = As<Template>(LoadObject(FullPath(needParentPath ? PrefabPath(name) : name)));
        if (!t) return LogInfo("LoadPrefab " + name + " failed"), Ref<SceneObject>();
        return Instantiate(t);
    }
    static Ref<Shader> LoadShader(const std::string& shaderName) { return As<Shader>(LoadObject(FullPath(shaderName))); }
    static Ref<TextAsset> LoadTextAsset(const std::string& path) { return As<TextAsset>(LoadObject(path)); }
    static Ref<DataAsset> LoadScriptableObject(const std::string& name) { return As<DataAsset>(LoadObject(FullPath(ScriptableObjectPath(name)))); }
    static Ref<Material> LoadMaterial(const std::string& name, bool needParentPath = true) {
        return As<Material>(LoadObject(FullPath(needParentPath ? MaterialPath(name) : name)));
    }
    static Ref<Template> LoadBattle(const std::string& name) { return As<Template>(LoadObject(FullPath(SubBattlePath(name)))); }
    static Ref<SceneObject> LoadBattleAndInstantiate(const std::string& name) {
        auto t = LoadBattle(name);
        if (!t) return LogInfo("LoadBattleAndInstantiate " + name), Ref<SceneObject>();
        return Instantiate(t);
    }
    static Ref<AudioClip> LoadAudioClip(const std::string& name) {
        return As<AudioClip>(LoadObject(FullPath("assetbundle/" + name + (name.find("bgm") != name.npos ? ".mp3" : ".wav"))));
    }
};

}
