/** The simple markup in texts from the server: paragraphs, `-` lists, `#` headings, and bold text between `**`. */
export type Block = { kind: 'paragraph' | 'heading'; text: string } | { kind: 'list'; items: string[] }

const BULLET = /^[-•]\s+/
const HEADING = /^#{1,3}\s+/

export function readBlocks(text: string): Block[] {
  return text
    .replaceAll('\r\n', '\n')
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
