// Installs the packages that the scripts in package.json need, if they are missing or outdated.
import { execSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

/**
 * The oldest supported minor version of each major version. Older ones don't install the native
 * parts of packages.
 */
const MIN_MINOR_VERSIONS = { 20: 19, 22: 12 }
const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 23 && !(minor >= MIN_MINOR_VERSIONS[major])) {
  console.error(
    `This project requires Node 20.19, 22.12 or newer. You have ${process.versions.node}.`,
  )
  process.exit(1)
}

// The key contains the platform: if a folder is shared with a container, its native packages fit
// only one of the two.
const requiredState = `${process.platform} ${process.arch}\n${readFileSync('package-lock.json', 'utf8')}`
const stateFile = 'node_modules/.installed'
if (!existsSync(stateFile) || readFileSync(stateFile, 'utf8') !== requiredState) {
  console.log('Installing packages. This takes about a minute the first time.')
  execSync('npm ci', { stdio: 'inherit' })
  writeFileSync(stateFile, requiredState)
}

// On Linux, the tests' browser is an npm package. On other systems, Playwright installs its own.
const hasPackagedBrowser = process.platform === 'linux' && process.arch === 'x64'
if (process.argv.includes('--browser') && !hasPackagedBrowser && !process.env.CHROMIUM)
  execSync('npx playwright install chromium', { stdio: 'inherit' })
