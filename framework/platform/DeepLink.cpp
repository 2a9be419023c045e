/*
 * Empties the link list when the engine stops.
 */
#include "framework/platform/DeepLink.h"

#include "engine/core/engine.h"

DESCRIBE(DeepLink) { METHODS(AddDeepLink, GetDeepLink) }
DESCRIBE(DeepLink::Links) {}

// Cleared in place, so whoever holds the list sees it empty too.
static const engine::AtStage linksEnd(engine::Stage::Stopped, [] { DeepLink::GetDeepLink()->clear(); });
