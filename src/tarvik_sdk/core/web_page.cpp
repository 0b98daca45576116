#include "src/tarvik_sdk/core/web_page.h"

#include "platform/engine/scene/application.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"

void tarvik::openWebPage()
{
    const std::string page = TarvikAppConfig::getInstance()->getHost("web_page");
    if (!page.empty())
        vestra::Application::getInstance()->openURL(page);
}
