import { Fragment, type ReactNode } from 'react'

export type Inline = (piece: string) => ReactNode

/** Text between `**` is bold. An unclosed `**` applies until the end of the line. */
export const RichLine = ({ text, inline = (piece) => piece }: { text: string; inline?: Inline }) =>
  text.split('**').map((piece, k) => {
    const shown = piece && inline(piece)
    return k % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the piece
      <strong key={k} className="font-bold text-ink">
        {shown}
      </strong>
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the piece
      <Fragment key={k}>{shown}</Fragment>
    )
  })

/** Several lines with bold parts. `inline` renders each piece of text, for example with links. */
export const RichText = ({ text, inline }: { text: string; inline?: Inline }) =>
  text.split('\n').map((line, k) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the line
    <Fragment key={k}>
      {k > 0 && <br />}
      <RichLine text={line} inline={inline} />
    </Fragment>
  ))
