#include "minigames/kits/small/FixedText.h"
#include "engine/draw/text-mesh.h"
#include "engine/ui/graphic.h"

DESCRIBE(kits::FixedText, engine::Component) { METHODS(GetText) }

namespace kits {

void FixedText::Awake() {
    if (auto label = GetComponent<Text>()) label->text(GetText());
    else if (auto sign = GetComponent<TextMesh>()) sign->text = GetText();
}

}
