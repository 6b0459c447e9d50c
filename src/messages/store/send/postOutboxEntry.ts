import { ApiError, isRefusal, UnsentError } from '#/core/net/apiErrors'
import type { Refusal } from '#/messages/records'
import type { ApiMessage } from '#/messages/wire'
import { postGameMessage, postMultipartMessage, postStickerMessage, postTextMessage } from '../chatApi'
import { fileOf, type OutboxEntry } from './outboxStore'

/** The recording or picture is no longer on the phone, so a retry can't help. */
class FileGone extends Error {}

async function readAttachment(file: { src: string; blob?: Blob }): Promise<Blob> {
  try {
    return await fileOf(file)
  } catch (error) {
    // A file on a server may load next time, unless its address has expired.
    const isGone = !/^https?:/.test(file.src) || [403, 404, 410].includes((error as Error).cause as number)
    throw isGone ? new FileGone() : new UnsentError('chat: the file can’t be loaded', { cause: error })
  }
}

export async function postOutboxEntry(entry: OutboxEntry): Promise<ApiMessage> {
  const { body, extra } = entry
  const { voice, photo, post, sticker, game } = extra
  if (voice) {
    const payload = { duration: Math.round(voice.duration), peaks: voice.peaks.map((peak) => Math.round(peak * 100)) }
    return postMultipartMessage(entry, { kind: 'voice', file: await readAttachment(voice), payload })
  }
  if (photo) return postMultipartMessage(entry, { kind: 'photo', file: await readAttachment(photo), text: body })
  if (post) return postMultipartMessage(entry, { kind: 'post', payload: { post_id: post.id }, text: body })
  if (sticker?.code) return postStickerMessage(entry, sticker.set ?? 'noto', sticker.code)
  if (game) return postGameMessage(entry, game)
  return postTextMessage(entry, body || (sticker?.char ?? ''))
}

const REFUSALS: readonly string[] = ['media_cap', 'chat_cap', 'gold_required', 'voice_too_long', 'voice_too_large'] satisfies Refusal[]

/** Why a message was refused, if that is certain. Null: there was no clear response, and it is retried. */
export function refusalOf(error: unknown): Refusal | null {
  if (error instanceof FileGone) return 'rejected'
  const code = error instanceof ApiError ? error.code : null
  if (code && REFUSALS.includes(code)) return code as Refusal
  return isRefusal(error) ? 'rejected' : null
}
