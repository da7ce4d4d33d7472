// The best moment of a run, shown on its last card, and pictures to share.
#pragma once

#include <memory>

namespace vantorel {

struct MomentView {
    struct Moment;  // the tile, the film in it and the overlay that it opens: Moments.cpp
    std::shared_ptr<Moment> moment;
    struct ShareCard;  // what is drawn over pictures of the city: ShareCard.cpp
    std::shared_ptr<ShareCard> shareCard;
};

}  // namespace vantorel
