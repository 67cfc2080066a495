#pragma once

/// What most files above the engine include, compiled once. Whoever changes one of these headers compiles everything
/// anew, so only what half of the files include anyway belongs here. Files still name all that they use.

#include "engine/base/clock.h"
#include "engine/base/log.h"
#include "engine/flow/flow.h"
#include "engine/inject/container.h"
#include "engine/record/fields.h"
#include "engine/record/settings.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/template.h"
#include "engine/text/content.h"
#include "framework/gamedata/dynamic_records.h"
#include "framework/gamedata/game_dynamic_model.h"
#include "framework/gamedata/game_static_model.h"
#include "framework/message_bus.h"
#include "libraries.h"
