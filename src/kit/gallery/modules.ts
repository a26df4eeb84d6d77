const files = import.meta.glob(
  ['../**/*.{ts,tsx}', '!../{gallery,styles}/**', '!../**/*.{test,gallery}.*'],
  {
    eager: true,
  },
)

declare global {
  interface Window {
    /** Browser tests use this to call functions of the kit: see `e2e/kit.ts`. */
    qvKitModule?: (file: string) => unknown
  }
}

window.qvKitModule = (file) => files[`../${file}`]
