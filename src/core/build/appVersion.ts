/** The version of this build, the build number of the native app it was made for, and its bundle. */
export const APP_VERSION = '2.1.0'
export const APP_BUILD = 4201000
export const APP_BUNDLE = `${APP_VERSION}+2`
