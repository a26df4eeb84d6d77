import { lazyPiece } from '../kit/ui/lazyPiece.tsx'

/** Chooses a saved brand kit for any tool: `<BrandKitPicker companyId={…} onApply={…} />`. */
export const BrandKitPicker = lazyPiece(
  () => import('./brands/picker/BrandKitPicker.tsx'),
  () => null,
)

/** Feedback on one saved version of a design, or on the copy that a project has. */
export const DesignReview = lazyPiece(
  () => import('./designs/review/DesignReview.tsx'),
  () => null,
)
