#include "minigames/host/components/ScrollRectItem.h"

DESCRIBE(UI::UGUIExtendMini::ScrollRectItem, engine::Component) {
    FIELDS(names, monos, refers, rectTransform, fdata)
    STATE(InvokeFunc, data)
    VIEWS(Length)
    METHODS(Deliver)
    METHOD(Get, [](Ref<Self> item, std::string name) { return item->Get(name); })
    METHOD(Get, [](Ref<Self> item, int index) { return item->Get(index); })
}

namespace UI::UGUIExtendMini {

Ref<Object> ScrollRectItem::Get(const std::string& name) const {
    int i = names.IndexOf(name);
    return i < 0 ? Ref<Object>() : Get(i + 1);
}
Ref<Object> ScrollRectItem::Get(int index) const { return index < 1 || index > monos.count() ? Ref<Object>() : monos[index - 1]; }
void ScrollRectItem::Start() {
    if (!rectTransform) rectTransform = As<RectTransform>(transform);
}

}
