/** Help text that the notification and the phone settings share. */
export const ReceptionHelp = () => (
  <>
    <p>
      Choose who receives customer messages and who can accept live calls. Push and internal
      messages are required for every selected recipient; email is optional.
    </p>
    <p>
      Use “I’m handling this” on the request to stop reminders. Reading a request does not claim
      responsibility.
    </p>
  </>
)
