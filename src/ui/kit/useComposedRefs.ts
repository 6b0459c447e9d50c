// biome-ignore lint/style/noRestrictedImports: React detaches and calls a ref again if its function has changed
import { type Ref, useCallback } from 'react'

function assignRef<Element>(ref: Ref<Element> | undefined, element: Element | null): (() => void) | undefined {
  if (typeof ref === 'function') return ref(element) || undefined
  if (ref) ref.current = element
}

/** Combines two refs to the same element. */
export function useComposedRefs<Element>(first: Ref<Element> | undefined, second: Ref<Element> | undefined) {
  return useCallback(
    (element: Element | null) => {
      const refs = [first, second]
      const ends = refs.map((ref) => assignRef(ref, element))
      return () => refs.forEach((ref, k) => void (ends[k] ? ends[k]() : assignRef(ref, null)))
    },
    [first, second],
  )
}
