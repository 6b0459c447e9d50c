import { addTexts } from '#/ui/i18n/dictionaries'
import { auth } from '#/ui/i18n/words/auth'
import { failure } from '#/ui/i18n/words/failure'
import { security } from '#/ui/i18n/words/security'

// Signing in needs only these texts, and doesn't wait for others.
addTexts({ auth, failure, security })
