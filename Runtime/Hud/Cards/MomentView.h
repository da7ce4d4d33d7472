// The best moment of a run, shown on its last card, and pictures to share.
#pragma once

#include <memory>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class MomentView : public HudPart {
public:
    using HudPart::HudPart;

    void PreviewOffer(Rect& card);
    void PreviewTick();
    bool ReplayOpen() const;
    void CloseReplay();
    void CardWatch();
    void LateCard();  // after the frame was drawn: makes a share card that was asked for
    void ShareTap();
    TextureRef ClipOverlay(int w, int h, bool vertical);  // what is drawn over clips, with its coverage as alpha

    struct Moment;  // the tile, the film in it and the overlay that it opens: Moments.cpp
    std::shared_ptr<Moment> moment;
    struct ShareCard;  // what is drawn over pictures of the city: ShareCard.cpp
    std::shared_ptr<ShareCard> shareCard;
};

}  // namespace vantorel
