const env = import.meta.env as Record<string, string | undefined>

/** The build's ad settings. The ids are from the consoles of the ad networks. Only trial builds use the invented defaults. */
export const adSettings = {
  adivery: {
    rewarded: env.VITE_ADIVERY_REWARDED || '5e1c7a52-0f4e-4d0b-9a43-7c2f6a1b9d01',
    interstitial: env.VITE_ADIVERY_INTERSTITIAL || '5e1c7a52-0f4e-4d0b-9a43-7c2f6a1b9d02',
  },
  tapsell: { rewarded: env.VITE_TAPSELL_REWARDED || '', interstitial: env.VITE_TAPSELL_INTERSTITIAL || '' },
  tapsellTest: { rewarded: env.VITE_TAPSELL_TEST_REWARDED || '', interstitial: env.VITE_TAPSELL_TEST_INTERSTITIAL || '' },
  partnerSite: env.VITE_PARTNER_SITE || 'https://fendra.example/',
}
