// Conversion events for the app conversion service, which answers with the campaign that brought the player.
//
// Each event waits for the advertising id; without one it is never sent, and its callback is never called.
#pragma once

#include "src/tarvik_sdk/conversion/admob_network.h"

void SendFirstOpenEvent(const std::string& devToken, const std::string& linkId, AdMobCallback callback);
void SendGoogleEvent(const std::string& devToken, const std::string& linkId, AdMobCallback callback, S2SEVENT_TYPE type);
void SendGoogleEventInAppPurchase(const std::string& devToken, const std::string& linkId, AdMobCallback callback, float value);
void SendCustomEvent(const std::string& devToken, const std::string& linkId, const std::string& name, AdMobCallback callback);
