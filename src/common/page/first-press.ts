/** For a button that takes its own card or row away: the second press of a double click would fall on the next one,
 * which has moved into its place. Also for one that adds something, which would come twice. */
export const firstPress = (press: () => void) => (event: MouseEvent) => {
  if (event.detail < 2) press();
};
