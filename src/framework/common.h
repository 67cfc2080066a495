#pragma once

/// What most files above the engine include, by the rule of `engine/common.h`.

#include "engine/canvas/canvas.h"
#include "engine/common.h"
#include "engine/flow/flow.h"
#include "engine/record/settings.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/message_bus.h"
