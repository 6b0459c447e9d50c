import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { stylesIn } from '#/core/rules/styleCatalogue'
import { StyledName } from './StyledName'

test('a colour set by the caller doesn’t override the person’s style', async () => {
  const style = { color: 'rgb(1, 2, 3)', letterSpacing: '2px' }
  await render(
    <>
      <StyledName style={style}>plain</StyledName>
      <StyledName style={style} look={{ name: 'name.neon' }}>
        worn
      </StyledName>
    </>,
  )
  const looks = ['plain', 'worn'].map((name) => getComputedStyle(page.getByText(name).element()))
  expect(looks.map(({ color }) => color)).toEqual(['rgb(1, 2, 3)', 'rgba(0, 0, 0, 0)'])
  expect(looks.map(({ letterSpacing }) => letterSpacing)).toEqual(['2px', '2px'])
})

// Without one, the name would be invisible, because its letters are transparent.
test.each(stylesIn('name'))('$id has a background', async ({ id }) => {
  await render(<StyledName look={{ name: id }}>worn</StyledName>)
  expect(getComputedStyle(page.getByText('worn').element()).backgroundImage).not.toBe('none')
})
