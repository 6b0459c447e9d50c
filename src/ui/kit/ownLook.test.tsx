/*
 * Checks that classes from the caller win over the classes that a component sets itself. Each case
 * renders one component with the same class names, then compares its computed style with that of a
 * bare element that has nothing but those classes. It needs a real browser and the imported theme,
 * because the result depends on the actual style rules.
 */
import type { ReactElement } from 'react'
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { Button } from './buttons/Button'
import { Chip } from './buttons/Chip'
import { IconButton } from './buttons/IconButton'
import { RoundButton } from './buttons/RoundButton'
import { Card } from './Card'
import { Input } from './fields/Input'
import { IconTile } from './pictures/IconTile'
import { Badge } from './text/Badge'
import { Count } from './text/Count'

/**
 * One class for each compared property: background, text colour and corners. The first also serves
 * to find the element, so the selector below must change with it.
 */
const className = 'bg-gold-soft text-gold rounded-sm'

// Each row is a name for the report and an element. The variants of `Button` are spread into rows
// of their own, so a failure names the variant.
test.for<[string, ReactElement]>([
  ...(['primary', 'gold', 'secondary', 'ghost', 'danger', 'ink', 'tonal'] as const).map((variant): [string, ReactElement] => [
    `Button ${variant}`,
    <Button key={variant} variant={variant} className={className} />,
  ]),
  ['Button, disabled', <Button key="" variant="primary" disabled className={className} />],
  ['IconButton', <IconButton key="" label="i" tone="danger" className={className} />],
  ['RoundButton', <RoundButton key="" label="r" look="filled" tone="brand" className={className} />],
  ['RoundButton on a photo', <RoundButton key="" label="r" look="over" className={className} />],
  ['Chip', <Chip key="" className={className} />],
  ['Chip, active', <Chip key="" active className={className} />],
  ['Badge', <Badge key="" tone="live" className={className} />],
  ['Count', <Count key="" value={3} className={className} />],
  [
    'IconTile',
    <IconTile key="" className={className}>
      i
    </IconTile>,
  ],
  ['Card', <Card key="" className={className} />],
  ['Input', <Input key="" className={className} />],
])('%s: colours and corners from the caller take precedence', async ([, piece]) => {
  const { container } = await render(piece)
  // Searches by class because the component may put it on an inner element. If the class is
  // dropped, there is no match and `getComputedStyle` throws, which fails the test.
  const actual = getComputedStyle(container.querySelector('.bg-gold-soft')!)
  const root = document.createElement('i')
  root.className = className
  // An element outside the document has no computed values. In the same container it also gets the
  // same theme variables.
  container.append(root)
  const expected = getComputedStyle(root)
  // The expected values are measured, not written down, so a new gold or radius in the theme
  // doesn't break the test.
  expect([actual.backgroundColor, actual.color, actual.borderRadius]).toEqual([
    expected.backgroundColor,
    expected.color,
    expected.borderRadius,
  ])
})
