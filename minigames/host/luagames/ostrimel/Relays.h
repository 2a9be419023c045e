#pragma once
#include "engine/physics/physics.h"
#include "minigames/host/base/LuaBase.h"

// This game's scripts hang single functions on their objects.
namespace DezoroRevo::Ostrimel::Script {
using namespace engine;

// Calls a function with itself every frame.
class MonoUpdateHelper : public Component {
public:
    LuaFunction luaUpdate;

    static Ref<MonoUpdateHelper> AddOrGetHelper(Ref<SceneObject> go) { return go->NeedComponent<MonoUpdateHelper>(); }
    void SetLuaUpdate(LuaFunction f) { luaUpdate = std::move(f); }
    void Update() override;
};

// A container whose contacts reach a script too.
class LuaPhysicsContainer : public tq::MiniGameBase::LuaContainer {
public:
    LuaFunction luaTriggerEnter, luaCollisionEnter;

    static Ref<LuaPhysicsContainer> AddOrGetPhysicsContainer(Ref<SceneObject> go) { return go->NeedComponent<LuaPhysicsContainer>(); }
    void SetLuaTriggerEnter(LuaFunction f) { luaTriggerEnter = std::move(f); }
    void SetCollisionEnter(LuaFunction f) { luaCollisionEnter = std::move(f); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& collision) override;
};

namespace Runtime {

// For trying out 45 frames a second.
class Wep_Test : public Component {
public:
    Ref<TextAsset> txt;

    void Start() override;
};

}
}
