import { langAndDir } from '#/core/text/langAndDir'
import { Avatar } from '#/ui/identity/Avatar'

interface NamedFace {
  src?: string | null
  /** A drawn face, used if there is no photo. */
  avatar?: string | null
  name: string
}

/** Faces with their names, one per line. In a long list, only the visible lines are laid out. */
export const FacesList = ({ faces }: { faces: readonly NamedFace[] }) => (
  <ul>
    {faces.map(({ src, avatar, name }, k) => (
      <li
        // biome-ignore lint/suspicious/noArrayIndexKey: faces have no id, and two may share a name
        key={k}
        className="flex h-13 items-center gap-3 [contain-intrinsic-size:auto_52px] [content-visibility:auto]"
      >
        <Avatar src={src} fallback={avatar} name={src || avatar ? undefined : name} size="md" />
        <span {...langAndDir(name)} className="body min-w-0 truncate font-bold">
          {name}
        </span>
      </li>
    ))}
  </ul>
)
