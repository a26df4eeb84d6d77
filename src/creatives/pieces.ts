import { lazyPart } from '../kit/ui/lazyPart.tsx'

/** Chooses a saved brand kit for any tool: `<BrandKitPicker companyId={…} onApply={…} />`. */
export const BrandKitPicker = lazyPart(() => import('./brands/picker/BrandKitPicker.tsx'))

/** Feedback on one saved version of a design, or on the copy that a project has. */
export const DesignReview = lazyPart(() => import('./designs/review/DesignReview.tsx'))
