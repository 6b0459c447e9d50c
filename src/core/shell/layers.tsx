import { SignInSheet } from '#/account/SignInSheet'
import { BundleUpdateSheet } from '#/core/updates/BundleUpdateSheet'
import { UpdateDownloadPill } from '#/core/updates/UpdateDownloadPill'
import { UpdateSheet } from '#/core/updates/UpdateSheet'
import { AttentionPulse } from '#/notifications/AttentionPulse'
import { LegalSheet } from '#/profile/LegalSheet'
import { Alert } from '#/ui/kit/Alert'

/** What is mounted for the whole run, whatever screen shows. Later ones lie above earlier ones. */
export const Layers = () => (
  <>
    <AttentionPulse />
    <SignInSheet />
    <LegalSheet />
    <UpdateSheet />
    <BundleUpdateSheet />
    <UpdateDownloadPill />
    <Alert />
  </>
)
