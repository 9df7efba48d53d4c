/** Lets the screen paint and answer. Unlike a timer, a message isn't held back when hundreds follow each other. */
export async function nextTask(signal: AbortSignal) {
  const { port1, port2 } = new MessageChannel();
  await new Promise((resolve) => {
    port1.addEventListener('message', resolve);
    port1.start();
    port2.postMessage(null);
  });
  port1.close();
  signal.throwIfAborted();
}
