#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"

// Things to press, switch, drag and type into.
namespace engine {

enum class SelectionState { Normal, Highlighted, Pressed, Selected, Disabled };

// What a player can touch, and how it looks while they do.
class Selectable : public Component {
public:
    enum class Transition { None, ColorTint, SpriteSwap, Animation };

    Transition transition = Transition::ColorTint;
    Ref<Graphic> targetGraphic;  // the one on the object unless a template names another
    Color normalColor, highlightedColor{0.96f, 0.96f, 0.96f}, pressedColor{0.78f, 0.78f, 0.78f}, selectedColor{0.96f, 0.96f, 0.96f},
        disabledColor{0.78f, 0.78f, 0.78f, 0.5f};
    float fadeDuration = 0.1f;
    Ref<Sprite> highlightedSprite, pressedSprite, selectedSprite, disabledSprite;

    bool interactable() const { return interactable_; }
    void interactable(bool v);
    bool IsInteractable() const;  // with the canvas groups above
    bool isPressed() const { return pressed_; }
    Ref<Image> image() const;
    SelectionState state() const;
    virtual void DoStateTransition(SelectionState state, bool instant);
    void Refresh(bool instant);                    // shows the present state
    virtual void OnFieldSet();                     // a script has changed one of its members
    virtual void OnDidApplyAnimationProperties();  // a clip has

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;

protected:
    bool InScene() const { return object && object->scene(); }  // no longer being made

private:
    bool interactable_ = true, pressed_ = false, inside_ = false, chosen_ = false;
};

// Listeners of a control. Those wired in its template stay when code removes all.
template<class... A> class UiEvent : public Event<A...> {
public:
    void RemoveAll() {
        std::erase_if(this->handlers, [](const AnyCallback& h) { return !h.target->wired(); });
    }
    void Invoke(A... a) const { (*this)(a...); }
};

template<class... A> struct CallOf<UiEvent<A...>> : CallOf<Event<A...>> {};
template<class... A> struct LooksLike<UiEvent<A...>> { using Type = AnyEvent; };

class Button : public Selectable {
public:
    UiEvent<> onClick;
    void Click();  // as a finger would: only while it is active and interactable
    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;
};

class ToggleGroup;
class Toggle : public Selectable {
public:
    Ref<Graphic> graphic;  // the check mark
    UiEvent<bool> onValueChanged;

    Ref<ToggleGroup> group() const { return group_; }
    void group(Ref<ToggleGroup> v);

    bool isOn() const { return on_; }
    void isOn(bool v) { Set(v, true); }  // tells the listeners of a change
    void SetWithoutNotify(bool v) { Set(v, false); }

    void OnFieldSet() override;
    void OnEnable() override;
    void OnDestroy() override;
    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;

private:
    void Set(bool v, bool notify);
    void Show(bool instant);
    Ref<ToggleGroup> group_;
    bool on_ = false;
};

// At most one of its toggles is on.
class ToggleGroup : public Component {
public:
    bool allowSwitchOff = false;
    List<Ref<Toggle>> toggles;
};

class Slider : public Selectable {
public:
    enum class Direction { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

    Ref<RectTransform> fillRect, handleRect;
    Direction direction = Direction::LeftToRight;
    UiEvent<float> onValueChanged;

    float minValue() const { return min_; }
    void minValue(float v);
    float maxValue() const { return max_; }
    void maxValue(float v);
    bool wholeNumbers() const { return whole_; }
    void wholeNumbers(bool v);
    float value() const { return value_; }
    void value(float v) { Set(v, true); }  // kept in range; tells the listeners of a change
    void SetWithoutNotify(float v) { Set(v, false); }
    float normalizedValue() const;
    void normalizedValue(float v) { value(min_ + (max_ - min_) * v); }

    void OnFieldSet() override;
    void OnEnable() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

private:
    void Set(float v, bool notify);
    void Show();
    void Follow(PointerEvent& event);
    float min_ = 0, max_ = 1, value_ = 0;
    bool whole_ = false;
};

class Scrollbar : public Selectable {
public:
    Ref<RectTransform> handleRect;
    bool vertical = false;
    UiEvent<float> onValueChanged;

    float value() const { return value_; }  // 0 left or bottom, 1 right or top
    void value(float v);
    float size() const { return size_; }  // of the handle, as a part of the bar
    void size(float v);
    void SetWithoutNotify(float v);

    void OnFieldSet() override;
    void OnEnable() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

private:
    void Show();
    float value_ = 0, size_ = 1;
    float grip_ = 0;  // where the finger holds the handle, from its lower end
};

// Content larger than its window, moved by a finger.
class ScrollRect : public Component {
public:
    enum class Movement { Unrestricted, Elastic, Clamped };

    Ref<RectTransform> content, viewport;  // viewport: its own rectangle when none
    bool horizontal = true, vertical = true;
    Movement movement = Movement::Elastic;
    float elasticity = 0.1f;
    bool inertia = true;
    float decelerationRate = 0.135f;  // the part of the speed that is left after a second
    float scrollSensitivity = 20;
    Ref<Scrollbar> horizontalScrollbar, verticalScrollbar;
    UiEvent<Vector2> onValueChanged;  // every change of position, whoever caused it

    Vector2 normalizedPosition() const;  // 0 left and bottom, 1 right and top
    void normalizedPosition(Vector2 v);
    float horizontalNormalizedPosition() const { return normalizedPosition().x; }
    void horizontalNormalizedPosition(float v) { SetNormalized(0, v); }
    float verticalNormalizedPosition() const { return normalizedPosition().y; }
    void verticalNormalizedPosition(float v) { SetNormalized(1, v); }
    Vector2 velocity() const { return velocity_; }
    void velocity(Vector2 v) { velocity_ = v; }
    void StopMovement() { velocity_ = {}; }

    virtual void SetContentAnchoredPosition(Vector2 position);  // as far as its directions and a clamped movement allow
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;
    void OnInitializePotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;
    bool HeldByAnother(const PointerEvent& finger) const;  // only the first finger drags it

protected:
    bool Follows(const PointerEvent& finger) const { return finger.pointerId == finger_; }
    Ref<RectTransform> View() const;
    bool dragging() const { return dragging_; }

private:
    void OnHorizontalBar(float v) { SetNormalized(0, v); }
    void OnVerticalBar(float v) { SetNormalized(1, v); }
    void SetNormalized(int axis, float v);
    Rect ContentBounds() const;            // in the view's space
    Vector2 Room() const;                  // how much larger the content is than the view
    Vector2 Overrun(Vector2 shift) const;  // how far the content would have to go back
    void Tell();
    Vector2 velocity_, begin_, start_, last_, told_{NAN, NAN}, toldRoom_;
    bool dragging_ = false;
    int finger_ = 0;                      // that drags it, or did so last
    std::weak_ptr<PointerEvent> holder_;  // one that vanished without an end holds nothing
};

// One line of text that can be typed into, or several.
class InputField : public Selectable {
public:
    Ref<Text> textComponent;
    Ref<Graphic> placeholder;  // shown while the text is empty
    int characterLimit = 0;    // 0: none
    bool multiLine = false, password = false, digitsOnly = false;
    UiEvent<std::string> onValueChanged, onEndEdit;

    const std::string& text() const { return text_; }
    void text(const std::string& v) { Set(v, true); }
    void SetWithoutNotify(const std::string& v) { Set(v, false); }
    bool isFocused() const { return focused_; }
    void ActivateInputField();
    void DeactivateInputField();

    void OnFieldSet() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void OnPointerClick(PointerEvent& event) override;
    void OnDeselect() override;

private:
    void Set(const std::string& v, bool notify);
    void Show();
    std::string text_;
    std::string beyond_;  // the limit, or no digit: a keyboard that composes rubs it out first
    bool focused_ = false;
};

// A list of choices; a tap goes on to the next one.
class Dropdown : public Selectable {
public:
    List<std::string> options;
    Ref<Text> captionText;
    UiEvent<int> onValueChanged;

    int value() const { return value_; }
    void value(int v) { Set(v, true); }
    void SetWithoutNotify(int v) { Set(v, false); }
    void OnEnable() override;
    void LateUpdate() override;
    void OnPointerClick(PointerEvent& event) override;

private:
    void Set(int v, bool notify);
    void Show();
    int value_ = 0;
    std::optional<std::string> shown_;
};

}
