import '#/ui/theme.css'
// Variables for the whole page. If they loaded later, together with the code that uses them, the browser would recalculate the styles of
// everything that is open. `npm run check` finds missing ones.
import '#/competitions/widgets/metals.css'
import '#/discovery/map/mapColours.css'
import '#/games/chess/table/chessTheme.css'
import '#/games/football/stage/football.css'
import '#/games/ludo/table/seatColours.css'
import '#/games/platform/table.css'
import '#/rewards/wheel/wheelColours.css'
// Styles for what appears right after the first paint.
import '#/account/signIn/signIn.css'
import '#/account/signIn/slideMark.css'
import '#/account/signIn/stage.css'
import '#/ui/kit/fields/OtpInput.css'
import '#/ui/kit/scrolling/Scroller.css'
import { startApp } from '#/app/startApp'

startApp()
