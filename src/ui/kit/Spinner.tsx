/** Its name is Persian in both languages: screen readers on the phones that Kivora is made for read it so. */
export const Spinner = ({ size = 15 }: { size?: number }) => (
  <span
    role="status"
    aria-label="در حال بارگذاری"
    className="inline-block shrink-0 animate-spin rounded-full border-2 border-current border-t-transparent"
    style={{ width: size, height: size }}
  />
)
