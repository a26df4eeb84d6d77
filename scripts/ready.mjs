// Installs what the scripts of package.json need when it is missing or outdated.
import { execSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'

/** Older ones leave out the native parts of the packages. */
const OLDEST = { 20: 19, 22: 12 }
const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 23 && !(minor >= OLDEST[major])) {
  console.error(`Node 20.19, 22.12 or newer is needed; this is ${process.versions.node}.`)
  process.exit(1)
}

// A folder that is shared with a container holds the native parts of one of them.
const wanted = `${process.platform} ${process.arch}\n${readFileSync('package-lock.json', 'utf8')}`
const seen = 'node_modules/.installed'
if (!existsSync(seen) || readFileSync(seen, 'utf8') !== wanted) {
  console.log('Installing what the app needs. This takes a minute, once.')
  execSync('npm ci', { stdio: 'inherit' })
  writeFileSync(seen, wanted)
}

// On Linux the tests' browser comes as a package; elsewhere Playwright brings its own.
const packaged = process.platform === 'linux' && process.arch === 'x64'
if (process.argv.includes('--browser') && !packaged && !process.env.CHROMIUM)
  execSync('npx playwright install chromium', { stdio: 'inherit' })
