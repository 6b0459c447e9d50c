import { useLocalPosts } from '../localPosts'
import type { Post, PostFrame } from '../post'
import type { PostFrameInput, PostInput } from './postInput'

let last = 0

const asFrame = ({ cover, video, duration, trim, silent, crop }: PostFrameInput): PostFrame => ({
  src: cover,
  video,
  duration,
  trim,
  silent,
  crop,
})

/** Shows a post among the user's own while it is being uploaded. */
export function addLocalPost({ author, frames, caption, ask, place, tags, sound }: PostInput): Post {
  const first = asFrame(frames[0]!)
  const post: Post = {
    ...first,
    id: --last,
    kind: first.video ? 'video' : 'photo',
    art: first.src,
    media: frames.length > 1 ? frames.map(asFrame) : undefined,
    caption,
    author,
    views: 0,
    likes: 0,
    comments: 0,
    shares: 0,
    liked: false,
    top: [],
    allowComments: true,
    vote: ask && { ask: ask.question, options: ask.options.map((option) => ({ label: option, votes: 0 })) },
    place,
    tags: tags.length ? tags : undefined,
    sound,
  }
  useLocalPosts.getState().addUnsent(post)
  return post
}
