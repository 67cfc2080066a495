#pragma once

/// What most tests include, compiled once.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "game/common.h"
