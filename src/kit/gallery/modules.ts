const files = import.meta.glob(
  ['../**/*.{ts,tsx}', '!../{gallery,styles}/**', '!../**/*.{test,gallery}.*'],
  {
    eager: true,
  },
)

declare global {
  interface Window {
    /** Browser tests reach the kit's functions by it: see `e2e/kit.ts`. */
    qvKitModule?: (file: string) => unknown
  }
}

window.qvKitModule = (file) => files[`../${file}`]
