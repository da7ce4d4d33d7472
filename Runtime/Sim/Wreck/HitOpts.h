#pragma once

namespace vantorel {

// How a blow with something round breaks what it meets.
struct HitOpts {
    float shatter = 0.4f;  // the chance that a chunk goes to pieces at once
    float core = 0.55f;    // the part of the radius in which chunks are knocked loose; further out they lose a bite
    float bite = 0.8f;     // the radius of that, as a part of the blow's
};

}  // namespace vantorel
