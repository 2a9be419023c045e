/*
 * Turns the end of a one-finger touch into a click. Each frame Update polls the touches unless
 * s_EnableInput is off; a touch that has ended goes by its position to ExcuteOnClick, which asks
 * the registered handlers until one returns true.
 */
#include "framework/battle/stage/BattleInput.h"
#include "engine/core/begins-anew.h"
#include "engine/ui/input.h"
#include "framework/battle/stage/BattleComponentHub.h"

DESCRIBE(Dravo::Battle::BattleInput, engine::Component) {
    FIELDS(hub)
    STATE(clickHandlers)
    STATICS(s_EnableInput)
    METHODS(UpdateTouch, RegisterOnClickHandler, DeregisterOnClickHandler, ExcuteOnClick)
}

namespace Dravo::Battle {

bool BattleInput::s_EnableInput = true;
static const BeginsAnew listening(BattleInput::s_EnableInput);

void BattleInput::Update() {
    REPLACEABLE(Update);
    if (s_EnableInput) UpdateTouch();
}

void BattleInput::UpdateTouch() {
    REPLACEABLE(UpdateTouch);
    if (Input::touchCount() == 1 && Input::GetTouch(0).phase == TouchPhase::Ended) ExcuteOnClick(Input::GetTouch(0).position);
}

void BattleInput::RegisterOnClickHandler(const ClickHandler& handler) {
    REPLACEABLE(RegisterOnClickHandler, handler);
    clickHandlers.Add(handler);
}

void BattleInput::DeregisterOnClickHandler(const ClickHandler& handler) {
    REPLACEABLE(DeregisterOnClickHandler, handler);
    clickHandlers.Remove(handler);
}

void BattleInput::ExcuteOnClick(Vector2 position) {
    REPLACEABLE(ExcuteOnClick, position);
    const auto asked = clickHandlers;  // a handler may remove itself or others
    // Contains looks in the live list, so a handler that an earlier one removed is skipped; one
    // added meanwhile waits for the next click.
    for (auto handler = asked.rbegin(); handler != asked.rend(); ++handler)
        if (*handler && clickHandlers.Contains(*handler) && (*handler)(position)) return;
}

}
