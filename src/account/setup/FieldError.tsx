/** Why the server refused what stands above. Those who don't see it are told at once. */
export const FieldError = ({ children }: { children: string }) => (
  <p role="alert" className="small mt-1.5 text-danger">
    {children}
  </p>
)
