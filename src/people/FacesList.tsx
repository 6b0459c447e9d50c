import { Avatar } from '#/ui/identity/Avatar'

interface NamedFace {
  src?: string | null
  /** The drawn face that stands in for a photo. */
  avatar?: string | null
  name: string
}

/** Faces and their names, a line each. Long lists lay out only what is in sight. */
export const FacesList = ({ faces }: { faces: readonly NamedFace[] }) => (
  <ul>
    {faces.map(({ src, avatar, name }, k) => (
      <li
        // biome-ignore lint/suspicious/noArrayIndexKey: faces have no id, and two may share a name
        key={k}
        className="flex h-13 items-center gap-3 [contain-intrinsic-size:auto_52px] [content-visibility:auto]"
      >
        <Avatar src={src} fallback={avatar} name={src || avatar ? undefined : name} size="md" />
        <span className="body min-w-0 truncate font-bold">{name}</span>
      </li>
    ))}
  </ul>
)
