#pragma once
#include "engine/core/scene.h"

namespace engine {

// What is blended below this object stays together in the drawing order, and takes this place in it. Of nested ones the outermost counts.
class SortingGroup : public Component {
public:
    std::string sortingLayerName = "Default";
    int sortingOrder = 0;

    static Ref<SortingGroup> Of(const Transform& member);  // none: it is in no group
    void OnEnable() override;
    void OnDisable() override;
};

}
