import '#/ui/theme.css'
// Styles for what appears right after the first paint. If they loaded together with its code, the browser would recalculate the styles of
// the whole page.
import '#/account/signIn/signIn.css'
import '#/account/signIn/slideMark.css'
import '#/account/signIn/stage.css'
import '#/ui/kit/OtpInput.css'
import '#/ui/kit/Scroller.css'
import { startApp } from '#/core/boot/startApp'

startApp()
