import '#/ui/theme.css'
import { startApp } from '#/core/boot/startApp'

startApp()
