/**
 * Shows plain text as a heading with the wide field class.
 */
export const EditorHeading = ({ children }: { children: string }) => (
  <h4 className="qv-profile-heading qv-field-wide">{children}</h4>
)
