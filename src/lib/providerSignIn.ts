import { sessionStore } from './storage.ts'

const KEY = 'quorvin_provider_sign_in'

/**
 * Remembers that the user has left this tab's page to sign in at another service. Only then is the
 * message in the URL shown when they return. Otherwise, anyone could create a link that shows a
 * message in the app.
 */
export const providerSignIn = {
  begin: () => sessionStore.write(KEY, 'begun'),
  isPending: () => sessionStore.read(KEY) !== null,
  end: () => sessionStore.remove(KEY),
}
