// Makes small sounds and videos out of a few numbers and pictures.
//
//     media_writer FOLDER OUT
//
// A folder with "sound.json" becomes a bundle with one Ogg clip, both named like the folder:
//
//     {"seconds": 2, "rate": 44100,
//      "loop": false,                      true: what rings beyond the end comes in at the start
//      "notes": [{"hertz": 440, "at": 0, "seconds": 1, "volume": 0.5,
//                 "attack": 0.01,          seconds to swell, and as many to go
//                 "decay": 0,              seconds in which it falls to a third; 0: it holds
//                 "overtones": [0.3, 0.1],
//                 "roars": false}]}          true: noise up to that pitch, for thunder or the sea
//
// A folder with "video.json" becomes an MP4 file under a bundle's name, as `Util.LoadVideo` wants
// it in "videos/". Its pictures, in the order of their names, draw slowly nearer and fade into each
// other:
//
//     {"seconds": 4, "width": 320, "height": 180, "frame_rate": 24, "notes": [...]}
//
// Everything but "seconds" may be left out.
#pragma once

#include "tools/recipe.h"

namespace tools {

extern const Recipe kSoundRecipe, kVideoRecipe;

}  // namespace tools
