/** For an element that is pressed like a button without being one. What lies in it keeps its own keys. */
export const onPress =
  (press: (event: KeyboardEvent) => void) =>
  (event: KeyboardEvent): void => {
    if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
    event.preventDefault();
    press(event);
  };
