import { addTexts } from '#/core/i18n/dictionaries'
import { auth } from '#/core/i18n/words/auth'
import { failure } from '#/core/i18n/words/failure'
import { security } from '#/core/i18n/words/security'

// Signing in needs only these texts, and doesn't wait for others.
addTexts({ auth, failure, security })
