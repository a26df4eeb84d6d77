import { sessionStore } from './storage.ts'

const KEY = 'quorvin_provider_sign_in'

/**
 * Remembers that this tab has left to sign in at another service. That service returns to the app
 * with a message in the URL. Without this check, anyone could create a link that shows a message.
 */
export const providerSignIn = {
  begin: () => sessionStore.write(KEY, 'begun'),
  isPending: () => sessionStore.read(KEY) !== null,
  end: () => sessionStore.remove(KEY),
}
