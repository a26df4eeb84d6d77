/** A speech bubble with a sparkle. */
export const PromptBuilderIcon = () => (
  <svg
    viewBox="0 0 24 24"
    width="20"
    height="20"
    fill="none"
    stroke="currentColor"
    strokeWidth="1.8"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d="M12.5 4H6a3 3 0 0 0-3 3v7a3 3 0 0 0 3 3h1v3.5L11 17h6a3 3 0 0 0 3-3v-1.5" />
    <path d="M18 2.5c.4 2.3 1.2 3.1 3.5 3.5-2.3.4-3.1 1.2-3.5 3.5-.4-2.3-1.2-3.1-3.5-3.5 2.3-.4 3.1-1.2 3.5-3.5Z" />
  </svg>
)
