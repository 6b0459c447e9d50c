import { cn } from '#/ui/kit/cn'
import { Bone, Bones } from '#/ui/kit/screens/Bones'

/** Widths in px. Negative ones are the user's own messages, on the right. */
const ROWS = [190, 128, -164, -96, 214, -178, 142]

/** Placeholder bubbles while the messages load. */
export const ThreadSkeleton = ({ label }: { label: string }) => (
  <Bones label={label} className="flex flex-col gap-2.5 px-3 pt-4">
    {ROWS.map((width) => (
      <Bone key={width} className={cn('h-10.5 rounded-[20px]', width < 0 ? 'ms-auto' : 'me-auto')} style={{ width: Math.abs(width) }} />
    ))}
  </Bones>
)
