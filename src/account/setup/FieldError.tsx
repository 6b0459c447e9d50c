/** The reason why the server refused the field above. Screen readers announce it at once. */
export const FieldError = ({ children }: { children: string }) => (
  <p role="alert" className="small mt-1.5 text-danger">
    {children}
  </p>
)
