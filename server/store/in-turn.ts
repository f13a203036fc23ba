/** Runs the tasks that it is given one after the other, whatever becomes of them. */
export function inTurn() {
  let last: Promise<unknown> = Promise.resolve();
  return <T>(task: () => Promise<T>): Promise<T> => {
    const done = last.then(task);
    last = done.catch(() => null);
    return done;
  };
}
