#pragma once
#include "engine/core/scene.h"

// What all pools of instances do alike.
namespace Dravo::Base {
using namespace engine;

// Inactive, so that it hides the idle instances below it, and kept across scenes.
inline Ref<Transform> CreatePoolRoot(const std::string& name) {
    auto root = CreateObject(name);
    root->SetActive(false);
    KeepAcrossScenes(root);
    return root->transform;
}

// Takes an instance out from under its pool's root.
inline void ActiveObject(const Ref<Object>& obj) {
    if (auto object = As<SceneObject>(obj)) object->transform->SetParent({}, false);
}

}
