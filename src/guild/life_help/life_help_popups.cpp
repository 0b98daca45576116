/*
 * Asks the server for the given lives and opens the wanted popup with either answer.
 */
#include "src/guild/life_help/life_help_popups.h"

namespace guild {

void LifeHelpPopups::_refillEnergy()
{
    // The flag is read when the answer arrives, not when the request is sent.
    fetchThen([this] { refillPopup.open(isInGameRefill ? RefillPopup::Place::Level : RefillPopup::Place::Home); });
}

void LifeHelpPopups::_refillEnergyList()
{
    fetchThen([this] { collectPopup.open(); });
}

void LifeHelpPopups::fetchThen(const std::function<void()>& open)
{
    const auto failed = [this, open](int) {
        open();
        host.notify("key120");
    };
    const Overlays::Callbacks answer = host.overlays.await({ open, failed });
    host.commands.getRequiredEnergies({ &host, answer.onSuccess, answer.onFail });
}

}
