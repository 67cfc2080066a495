#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/record/json.h"
#include "engine/world/clip.h"
#include "engine/world/shapes.h"

/// A model is a text file below data/models, one statement a line. Lengths in units, angles in degrees, y is up, +z is
/// the front and +x the model's left:
///
///     paint top wood_light                        # a name of our own for a colour; whoever uses this may repaint it
///     box top 0 .44 0  1.24 .06 .62  edge .025
///     cyl grey .50 0 0  .06 .44 .06  sides 6
///     use furniture/lamp_desk -.50 .50 -.12 turn 30
///     part drawer -.44 .26 .27                    # a part with its pivot; the next lines are in its coordinates
///     box wood_dark 0 0 -.2  .24 .14 .42
///     part knob 0 .05 .02 in drawer
///     part base                                   # back to the model itself
///     point Use 0 0 .56 turn 180 plays desk_type
///     point Vesk 1 0 0 plays sleep at Bed         # lies elsewhere meanwhile; "needs Use": while one is there
///     room 5.2 3.6                                # the ground of a room; in all models of its folder if 1 says so
///     tiles bare 0 0 0  room  step .8             # as large as that
///     place street/tree_1 4 0 2 size 1.2          # a model of its own: `as NAME` makes it an object to be found
///     place street/road 0 0 12.6 row 14 4         # fourteen of them, each 4 further along its own x
///     lamp lamp_warm 0 0 0  3 0 3                 # light at night: a round pool; height 1 fills all up to the walls
///     layer body                                  # how it moves: of each layer the first state that holds is played,
///     state walk when isMoving pace walk_speed 1.1    # a later layer wins on the parts that it moves
///     state idle always
///     state door_open when isOpen slides sound door_open back door_close    # heard near the camera
///     state typing when desk_type sound keyboard every 3 9                  # again after so many seconds
///     state rotor always sound generator_hum loops volume .16
///
/// Shapes: `SHAPE colour  x y z  width height depth  options`, the place being the middle of the underside; see
/// shapes.h.
namespace engine {

class AudioClip;

class Model {
public:
    struct Part {
        std::string name;
        int parent;      ///< -1 for the model itself
        glm::mat4 rest;  ///< seen from its parent
        glm::mat4 still; ///< seen from the model, while nothing moves
        bool hangsStraight = glm::mat3(rest) == glm::mat3(1);
    };
    struct Point {
        std::string name;
        int part;
        glm::vec3 place;
        float turn;
        std::string clip;  ///< what somebody there plays; may be empty
        std::string needs; ///< the point where somebody has to be first; may be empty
        std::string at;    ///< the point to which whoever is there goes for as long as they play; may be empty
    };
    struct Start {
        std::string state;
        float time;
    };
    /// A model that stands on this one as an object of its own, since it has a name or moves.
    struct Placed {
        std::string model, name;
        int part;
        glm::mat4 place; ///< seen from the part
        float length;
        std::vector<Start> plays;
    };
    struct Lamp {
        uint8_t colour;
        bool fills; ///< up to the rectangle's edges, as between walls; else a round pool
        glm::vec3 middle;
        glm::vec2 size;
    };
    struct Move {
        int part;
        const Clip::Track* track;
    };
    /// A clip and when it is played. The statement `state NAME` alone plays the clip NAME while a parameter NAME is on.
    struct State {
        /// What is heard where the model stands. Of several recordings it is one at random.
        struct Sound {
            std::vector<const AudioClip*> clips; ///< when it begins; none: it is silent
            std::vector<const AudioClip*> back;  ///< when it ends, or begins to run backwards
            bool loops = false;                  ///< for as long as it lasts
            glm::vec2 every{0};                  ///< seconds until it is heard again, least and most; 0: never
            float volume = 0.4f;
        };

        std::string name;
        std::string parameter; ///< empty: always
        int value = 0;         ///< of a number; 0: any but 0
        std::string pace;      ///< the parameter that holds the speed, in units a second
        float stride = 1;      ///< how many units one loop covers
        float speed = 1;
        float fade = 0.15f;  ///< seconds
        bool slides = false; ///< always there: runs forwards while its parameter is on, backwards while it is off
        Sound sound;
        std::shared_ptr<const Clip> clip;
        std::vector<Move> moves;
        std::vector<std::pair<std::string, Json>> behaviours;
        std::string file;
        int line;
    };
    struct Layer {
        std::string name;
        std::vector<State> states;
    };

    /// Reads data/models/NAME.txt once. What can't be used is reported and has a visible marker in its place. No name:
    /// nothing.
    static std::shared_ptr<const Model> Get(const std::string& name);
    static bool Exists(const std::string& name);
    static void ForgetAll();

    std::string name;
    glm::vec2 room{0};   ///< the ground that it fills; 0: it doesn't say
    std::string palette; ///< the colours of the whole world while this is seen; empty: it names none
    std::vector<Part> parts;
    std::vector<Point> points;
    std::vector<Placed> placed;
    std::vector<Lamp> lamps;
    std::vector<Layer> layers;

    /// -1 if there is none.
    int FindPart(std::string_view part) const;
    /// Null if there is none.
    const Point* FindPoint(std::string_view point) const;
    const State* FindState(std::string_view state) const;
    /// Whether some clip moves its base, as of what flies away.
    bool MovesAsAWhole() const;

    /// Built at first use: only who draws needs it.
    const Mesh& Triangles() const;
    /// A ball round all of it, while nothing moves.
    glm::vec4 Bounds() const;
    /// How far clips shift its parts from there. Turns don't count: a crane's arm that turns far out of the ball isn't
    /// drawn while the ball is out of the picture.
    float Movement() const;

private:
    friend class ModelReader;

    struct Solid {
        Shape shape;
        glm::mat4 place;
        uint8_t colour, part;
    };
    /// A placed model without a name or movement: it is merged into this one's mesh.
    struct Merged {
        std::shared_ptr<const Model> model;
        glm::mat4 place;
        float length;
        uint8_t part;

        void AddTo(Mesh& mesh) const;
    };

    std::vector<Solid> _solids;
    std::vector<Merged> _merged;
    mutable std::unique_ptr<Mesh> _mesh;
    mutable glm::vec4 _bounds{0};
    mutable float _movement = -1;
};

/// Moves every point beyond the model's first half unit, so that a wall gets longer without distortion.
inline void Lengthen(glm::vec3& point, float length) {
    if (point.x > 0.5f) point.x += length - 1;
}

} // namespace engine
