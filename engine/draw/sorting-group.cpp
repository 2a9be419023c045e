#include "engine/draw/sorting-group.h"

namespace engine {

DESCRIBE(SortingGroup, Component) { FIELDS(sortingLayerName, sortingOrder) }

static int activeGroups = 0;  // most scenes have none, and need no search
void SortingGroup::OnEnable() { ++activeGroups; }
void SortingGroup::OnDisable() { --activeGroups; }

Ref<SortingGroup> SortingGroup::Of(const Transform& member) {
    Ref<SortingGroup> outermost;
    if (activeGroups)
        for (auto& group : member.object->GetComponentsInParent<SortingGroup>())
            if (group->enabled()) outermost = group;
    return outermost;
}

}
