#pragma once
#include "engine/core/scene.h"

// Marks a member that is filled with what lies below some object: a scene object, or the component found there. Without a path
// the member's name tells it, "Panel_Title_txt" for "Panel/Title". A class marks its members in its description:
//     EmbbedUI::Mark(&c, "close", {"Frame/Close"});
struct EmbbedUI {
    std::string key;  // the path

    static void Mark(const engine::Class* c, const std::string& member, const EmbbedUI& marker = {});
    static void MakeEmbbedUI(const engine::Ref<engine::Object>& c, const engine::Ref<engine::Transform>& parent);
    static std::string EscapePath(const std::string& name);
};
