import { addTexts } from '#/ui/i18n/dictionaries'
import { auth } from '#/ui/i18n/words/auth'
import { security } from '#/ui/i18n/words/security'

// The way in shows texts of these areas, and waits for no others.
addTexts({ auth, security })
