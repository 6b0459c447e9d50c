/*
 * Builds the object of callbacks through which message content reaches navigation, sheets and
 * games. Tapped text is sorted by its kind: links are parsed and then routed, hashtags open a
 * sheet, and mentions need a user lookup first. Sheets open through the view store, whose state is
 * read at the moment of the tap.
 */
import { isMe } from '#/account/ownIdentity'
import { useFlavor } from '#/core/access/flavor'
import { safeRoute } from '#/core/links/deepLinks'
import { openUntrustedLink } from '#/core/links/openUntrustedLink'
import { parseTypedUrl } from '#/core/links/parseTypedUrl'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { openMatch } from '#/games/platform/hub/hubRoutes'
import type { ChatThread } from '#/messages/records'
import { lookupUser } from '#/people/lookupUser'
import { openPersonSheet } from '#/people/personSheetStore'
import { followInvite } from '#/rewards/invites/followInvite'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { answerGame } from './answerGame'
import { chatNotice } from './chatNotice'
import type { ThreadTools } from './threadTools'
import type { ThreadView } from './threadView'

/** What taps on links, mentions, hashtags and cards in the messages do. */
export function useThreadActions({ id, person }: ChatThread, view: ThreadView, seek: (messageId: string) => Promise<void>): ThreadTools {
  const navigate = useNavigate()
  const { social } = useFlavor()

  async function openMention(handle: string): Promise<void> {
    // Must be taken before the lookup, so that a slow answer doesn't open a person or a notice
    // after the user has gone elsewhere.
    const isStillHere = guardNavigation()
    const found = await lookupUser(handle)
    if (!isStillHere()) return
    if (!found) chatNotice('chat.mention.missing')
    else if (typeof found === 'string') chatNotice(FAILURE_TEXTS[found])
    else if (isMe(found.id)) navigate('/me')
    else openPersonSheet(found)
  }
  const openLink = (address: string): void => {
    const place = parseTypedUrl(address)
    // Text that can't be parsed as an address makes the tap do nothing.
    if (!place) return
    // The parsed result carries one of these keys, and an outside address isn't opened here but
    // shown in a sheet with its host.
    if ('inside' in place) openUntrustedLink(place.inside, navigate)
    else if ('invite' in place) void followInvite(place.invite, place)
    else view.getState().openSheet({ kind: 'link', address: place.outside, host: place.host })
  }
  return {
    id,
    person,
    view,
    jumpTo: (messageId) => void seek(messageId),
    social,
    openPost: (post) => navigate(`/post/${post.id}`),
    // Every kind other than link and tag is looked up as a mention.
    openPiece: (kind, text) => {
      if (kind === 'link') openLink(text)
      else if (kind === 'tag') view.getState().openSheet({ kind: 'tag', tag: text })
      else void openMention(text)
    },
    openMatch: (match) => void openMatch(match, navigate),
    answerGame: (message, answer) =>
      void answerGame({
        threadId: id,
        message,
        answer,
        navigate: navigate,
        onQuiz: () => view.getState().openSheet({ kind: 'game', person }),
      }),
    // If a notice has both, `open` wins and `go` is ignored. With neither, nothing happens.
    followNotice: ({ open, go }) => {
      if (open) openLink(open)
      else if (go) openUntrustedLink(safeRoute(go), navigate)
    },
  }
}
