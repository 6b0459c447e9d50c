import { create } from 'zustand'

interface ModelLoad {
  status: 'none' | 'loading' | 'loaded' | 'failed'
}

/** The last attempt to load the classifier. */
export const useModelLoad = create<ModelLoad>(() => ({ status: 'none' }))
