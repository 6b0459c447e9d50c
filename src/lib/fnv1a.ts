const { imul } = Math

/** 32-bit FNV-1a over the text's UTF-16 code units. */
export function fnv1a(text: string): number {
  let hash = 2166136261
  for (let k = 0; k < text.length; k++) hash = imul(hash ^ text.charCodeAt(k), 16777619)
  return hash >>> 0
}
