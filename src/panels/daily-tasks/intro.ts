export const HINT = {
  what: 'Your own list for the day. Quorvin reads it too, so it knows what you still have to do.',
  how: 'Type a task, choose how much it matters and press Enter. Check it off when it is done.',
  ask: '“Add a high priority task: call Dana about the roof.”',
}

export const WELCOME = {
  label: 'Daily Tasks',
  title: 'Know what today is for',
  description: 'Write down what has to happen today. What matters most stands at the top.',
  steps: [
    { title: 'Add a task', text: 'Type it above, or tell Quorvin in the chat.' },
    { title: 'Say what matters', text: 'High, medium or low: each has its own group.' },
    { title: 'Check it off', text: 'Done tasks stay in sight until you clear them.' },
  ],
}
