/**
 * Illustration of a document in which a wavy outline marks a passage, next to a magnifying glass.
 */
export const ReviewPicture = () => (
  <svg className="qv-review-picture" viewBox="0 0 120 84" aria-hidden="true">
    <rect className="qv-review-sheet" x="14" y="10" width="58" height="70" rx="6" rotate="-4" />
    <rect className="qv-review-sheet" x="30" y="4" width="58" height="74" rx="6" />
    <path className="qv-review-lines" d="M40 18h38M40 28h26M40 62h38M40 70h20" />
    <path
      className="qv-review-cloud"
      d="M42 38a4 4 0 0 1 8 0a4 4 0 0 1 8 0a4 4 0 0 1 8 0a4 4 0 0 1 8 0a4 4 0 0 1 0 8a4 4 0 0 1 0 8a4 4 0 0 1-8 0a4 4 0 0 1-8 0a4 4 0 0 1-8 0a4 4 0 0 1-8 0a4 4 0 0 1 0-8a4 4 0 0 1 0-8Z"
    />
    <circle className="qv-review-lens" cx="92" cy="54" r="13" />
    <path className="qv-review-lens" d="m101 64 10 11" />
  </svg>
)
