// Asks the application layer where the player came from. Its answers reach tarvik::AttributionService.
#pragma once

namespace adsource {

class AdSourcePlatformUtils {
public:
    static void callFacebookApi();
    static void callGoogleReferrerApi();
    static void requestGoogleReferrerBroadcast(); // this and the next may stay without an answer
    static void callFacebookContentProvider();
    static void sendUserRetain();
    static void requestServerDate();
};

}
