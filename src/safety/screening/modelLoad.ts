import { create } from 'zustand'

/** Whether the classifier is being loaded. */
export const useModelLoad = create(() => ({ isLoading: false }))
