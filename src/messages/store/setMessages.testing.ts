import { knownData } from './threads'

/** Sets what the phone knows of the conversations. `useMessages` follows, if its code is loaded. */
export const setMessages = knownData.setState
