import { sessionStore } from './storage.ts'

const KEY = 'quorvin_provider_sign_in'

/**
 * Whether this tab has gone to sign in at another service. That leads back with a sentence in the
 * app's address, where anybody else could write one, too.
 */
export const providerSignIn = {
  begin: () => sessionStore.write(KEY, 'begun'),
  isUnderWay: () => sessionStore.read(KEY) !== null,
  end: () => sessionStore.remove(KEY),
}
