import { expect, test } from 'vitest'
import { sampleNumber } from '#/core/net/request/sampleIds'
import { DEMO_TAGS } from './exploreTopics'
import { demoPostById, demoPostsByAuthor, demoPostsBySound, sampleBlocks } from './samplePosts'

test('the samples are two blocks with one advertisement between them, and every topic has existing posts', () => {
  const shown = sampleBlocks('en').map(({ posts }) => posts.map((post) => (post === 'ad' ? post : sampleNumber(post.id))))
  expect(shown).toEqual([
    [1, 2, 3, 4, 'ad', 5],
    [6, 7, 8, 9, 10, 11],
  ])
  for (const { id, posts } of DEMO_TAGS) for (const post of posts) expect(demoPostById(post), `${id} ${post}`).toBeDefined()
  for (const post of sampleBlocks('en').flatMap(({ posts }) => posts)) if (post !== 'ad') expect(post.caption, `${post.id}`).not.toBe('')
  expect(demoPostById(12)).toBeUndefined()
  expect(demoPostsByAuthor(3).map(({ id }) => sampleNumber(id))).toEqual([1])
  expect([demoPostsBySound('kv:tapesh').map(({ id }) => sampleNumber(id)), demoPostsBySound('kv:daf')]).toEqual([[5], []])
})

test('the comments below a sample post are all different, and the first isn’t by the author', () => {
  for (const id of [1, 4, 9]) {
    const { top, comments, author, shares } = demoPostById(id)!
    expect(new Set(top.map(({ body }) => body)).size).toBe(comments)
    expect(top[0]!.username).not.toBe(author.username)
    expect(shares).toBe({ 1: 8, 4: 8, 9: 4 }[id])
  }
})
