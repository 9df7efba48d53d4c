/** Allows so much in each span of time. The returned function spends of it, and says whether it sufficed. */
export function createBudget(most: number, spanMs: number): (amount?: number) => boolean {
  let since = performance.now();
  let spent = 0;
  return (amount = 1) => {
    if (performance.now() - since >= spanMs) {
      since = performance.now();
      spent = 0;
    }
    spent += amount;
    return spent <= most;
  };
}
