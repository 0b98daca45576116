#include "src/tarvik_sdk/config/tarvik_language.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>
#include <string_view>

namespace {

struct ConsentTexts {
    std::string_view language;
    const char* description;
    const char* link;
    const char* button;
};

constexpr ConsentTexts englishConsent { "en",
    "To continue, you need to confirm that you have read and agree to our Privacy Policy", "Privacy Policy", "Accept" };

constexpr ConsentTexts translatedConsents[] = {
    { "zh", "要继续游戏，您需要确认您已经阅读并且同意我们的《隐私政策》", "隐私政策", "接受" },
    { "fr", "Pour continuer, vous devez confirmer que vous avez lu et accepté notre Politique de confidentialité",
        "Politique de confidentialité", "Acceptez" },
    { "it", "Per continuare, è necessario confermare di aver letto e accettato la nostra Informativa sulla privacy",
        "Informativa sulla privacy", "accettare" },
    { "de", "Um fortzufahren, müssen Sie bestätigen, dass Sie unsere Datenschutzrichtlinie gelesen haben und ihr zustimmen",
        "Datenschutz-Bestimmungen", "Akzeptieren" },
    { "es", "Para continuar, debe confirmar que ha leído y acepta nuestra Política de privacidad", "Política de privacidad",
        "Aceptar" },
    { "ru", "Чтобы продолжить, вам необходимо подтвердить, что вы прочитали и согласны с нашей Политикой конфиденциальности",
        "политика конфиденциальности", "принимать" },
    { "ko", "계속하려면 개인 정보 보호 정책을 읽고 동의했는지 확인해야합니다.", "개인 정보 보호 정책", "동의" },
    { "ja", "続行するには、あなたが私たちのプライバシーポリシーを読み、同意したことを確認する必要があります",
        "プライバシーポリシー", "同意する" },
    { "hu", "A folytatáshoz meg kell erősítenie, hogy elolvastad és elfogadtad az adatvédelmi irányelveinket",
        "Adatvédelmi irányelvek", "elfogad" },
    { "pt", "Para continuar, você precisa confirmar que leu e concorda com nossa Política de Privacidade",
        "Política de Privacidade", "Aceitar" },
    { "ar", "للمتابعة ، تحتاج إلى تأكيد أنك قد قرأت سياسة الخصوصية الخاصة بنا وتوافق عليها", "سياسة الخصوصية", "قبول" },
    { "pl", "Aby kontynuować, musisz potwierdzić, że przeczytałeś i akceptujesz naszą Politykę prywatności",
        "Polityka prywatności", "Akceptuj" },
    { "tr", "Devam etmek için Gizlilik Politikamızı okuduğunuzu ve kabul ettiğinizi onaylamanız gerekir", "Gizlilik Politikası",
        "Kabul etmek" },
    { "uk", "Щоб продовжити, потрібно підтвердити, що прочитали та погоджуєтеся з нашою Політикою конфіденційності",
        "Політика конфіденційності", "Прийміть" },
    { "ro", "Pentru a continua, trebuie să confirmați că ați citit și sunteți de acord cu Politica de confidențialitate",
        "Politica de confidentialitate", "Accept" },
    { "bg", "За да продължите, трябва да потвърдите, че сте прочели и приемете нашата Декларация за поверителност",
        "Правила за поверителност", "приемам" },
    { "th", "หากต้องการดำเนินการต่อคุณต้องยืนยันว่าคุณได้อ่านและยอมรับนโยบายส่วนบุคคลของเราแล้ว", "นโยบายส่วนบุคคล", "ยอมรับ" },
    { "hi", "जारी रखने के लिए, आपको यह पुष्टि करने की आवश्यकता है कि आपने हमारी गोपनीयता नीति को पढ़ लिया है और उससे सहमत हूं",
        "गोपनीयता नीति", "स्वीकार करना" },
    { "ms", "Untuk meneruskan, anda perlu mengesahkan bahawa anda telah membaca dan bersetuju dengan Dasar Privasi kami",
        "Dasar Privasi", "Terima" },
    { "in", "Untuk melanjutkan, Anda perlu mengonfirmasi bahwa Anda telah membaca dan menyetujui Kebijakan Privasi kami",
        "Kebijakan Privasi", "Terima" },
    { "vi", "Để tiếp tục, bạn cần xác nhận rằng bạn đã đọc và đồng ý với Chính sách bảo mật của chúng tôi", "Chính sách bảo mật",
        "Chấp nhận" },
    { "tl", "Upang magpatuloy, kailangan mong kumpirmahin na iyong nabasa at sumang-ayon sa aming Patakaran sa Pagkapribado",
        "Patakaran sa Pagkapribado", "Tanggapin" },
};

}

std::string TarvikLanguage::_privacyDes = englishConsent.description;
std::string TarvikLanguage::_privacyLink = englishConsent.link;
std::string TarvikLanguage::_privacyButton = englishConsent.button;

TarvikLanguage* TarvikLanguage::getInstance() { return os::singleton<TarvikLanguage>(); }

void TarvikLanguage::init()
{
    const auto* found = std::ranges::find(translatedConsents, TarvikUserData::getCurrentLanguageCode(), &ConsentTexts::language);
    const ConsentTexts& texts = found != std::end(translatedConsents) ? *found : englishConsent;
    _privacyDes = texts.description;
    _privacyLink = texts.link;
    _privacyButton = texts.button;
}
