import '#/ui/theme.css'
// What comes right after the first picture. A style sheet that came with it would have the whole page styled anew.
import '#/account/signIn/signIn.css'
import '#/account/signIn/slideMark.css'
import '#/account/signIn/stage.css'
import '#/ui/kit/OtpInput.css'
import '#/ui/kit/Scroller.css'
import { startApp } from '#/core/boot/startApp'

startApp()
