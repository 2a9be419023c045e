// The parts of tween.h that are made for each type of value and target.
namespace engine::Tweens {

template<class T> Numbers ToNumbers(const T& v) {
    if constexpr (std::is_arithmetic_v<T>) return {{double(v)}, 1};
    else if constexpr (std::is_same_v<T, Vector2>) return {{v.x, v.y}, 2};
    else if constexpr (std::is_same_v<T, Vector3>) return {{v.x, v.y, v.z}, 3};
    else if constexpr (std::is_same_v<T, Vector4>) return {{v.x, v.y, v.z, v.w}, 4};
    else return {{v.r, v.g, v.b, v.a}, 4};
}
template<class T> T FromNumbers(const Numbers& n) {
    if constexpr (std::is_integral_v<T>) return T(std::llrint(n.v[0]));
    else if constexpr (std::is_arithmetic_v<T>) return T(n.v[0]);
    else if constexpr (std::is_same_v<T, Vector2>) return {float(n.v[0]), float(n.v[1])};
    else if constexpr (std::is_same_v<T, Vector3>) return {float(n.v[0]), float(n.v[1]), float(n.v[2])};
    else return {float(n.v[0]), float(n.v[1]), float(n.v[2]), float(n.v[3])};
}

// Members are plain fields, or a pair of functions of one name where writing has an effect.
#define ENGINE_TWEEN_MEMBER(VALUE, target, member, end, seconds) \
    Value([target]() -> VALUE { if constexpr (requires { target->member(); }) return target->member(); else return target->member; }, \
          [target](const VALUE& v) { if constexpr (requires { target->member(v); }) target->member(v); else target->member = v; }, \
          VALUE(end), seconds, target)

template<class T> Tween ColorTo(Ref<T> target, Color color, float seconds) { return ENGINE_TWEEN_MEMBER(Color, target, color, color, seconds); }
template<class T> Tween FillTo(Ref<T> image, float amount, float seconds) { return ENGINE_TWEEN_MEMBER(float, image, fillAmount, amount, seconds); }
template<class T> Tween FieldOfViewTo(Ref<T> camera, float degrees, float seconds) { return ENGINE_TWEEN_MEMBER(float, camera, fieldOfView, degrees, seconds); }
template<class T> Tween OrthoSizeTo(Ref<T> camera, float size, float seconds) { return ENGINE_TWEEN_MEMBER(float, camera, orthographicSize, size, seconds); }

template<class T> Tween FadeTo(Ref<T> target, float alpha, float seconds) {
    if constexpr (requires { target->alpha; }) return ENGINE_TWEEN_MEMBER(float, target, alpha, alpha, seconds);
    else return Value([target] { if constexpr (requires { target->color(); }) return target->color().a; else return target->color.a; },
                      [target](float a) {
                          if constexpr (requires { target->color(); }) { Color c = target->color(); c.a = a; target->color(c); }
                          else target->color.a = a;
                      }, alpha, seconds, target);
}

template<class T> Tween AnchoredMoveTo(Ref<T> rect, Vector2 position, float seconds, bool wholeUnits) {
    return Value([rect] { return rect->anchoredPosition(); },
                 [rect, wholeUnits](Vector2 v) { rect->anchoredPosition(wholeUnits ? Vector2(std::round(v.x), std::round(v.y)) : v); }, position, seconds, rect);
}
template<class T> Tween AnchoredMoveX(Ref<T> rect, float x, float seconds) {
    return Value([rect] { return rect->anchoredPosition().x; }, [rect](float v) { rect->anchoredPosition({v, rect->anchoredPosition().y}); }, x, seconds, rect);
}
template<class T> Tween AnchoredMoveY(Ref<T> rect, float y, float seconds) {
    return Value([rect] { return rect->anchoredPosition().y; }, [rect](float v) { rect->anchoredPosition({rect->anchoredPosition().x, v}); }, y, seconds, rect);
}

}
