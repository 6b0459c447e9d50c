import { addTexts } from '#/ui/i18n/dictionaries'
import * as areas from '#/ui/i18n/wayInAreas'

addTexts(areas)
