/** The simple markup in texts from the server: paragraphs, `-` lists, `#` headings, and bold text between `**`. */
export type Block = { kind: 'paragraph' | 'heading'; text: string } | { kind: 'list'; items: string[] }

const BULLET = /^[-•]\s+/
const HEADING = /^#{1,3}\s+/

const unified = (text: string) => text.replaceAll('\r\n', '\n')

export function readBlocks(text: string): Block[] {
  return unified(text)
    .split(/\n{2,}/)
    .map((block) => block.trim())
    .filter(Boolean)
    .map((block) => {
      const lines = block.split('\n')
      if (lines.every((line) => BULLET.test(line))) return { kind: 'list', items: lines.map((line) => line.replace(BULLET, '')) }
      if (lines.length === 1 && HEADING.test(block)) return { kind: 'heading', text: block.replace(HEADING, '') }
      return { kind: 'paragraph', text: block }
    })
}

/** The text in one line, for previews. */
export const plainText = (text: string): string =>
  unified(text)
    .replace(/^[^\S\n]*#{1,3}[^\S\n]+/gm, '')
    .replace(/^[^\S\n]*[-•][^\S\n]+/gm, '• ')
    .replaceAll('**', '')
    .replace(/\s*\n\s*/g, ' ')
    .replace(/\s{2,}/g, ' ')
    .trim()
