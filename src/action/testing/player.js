// A small character player for tests: a figure that sways with the time of its action.
export class Player {
  gl = null;
  lastDrawActor = null;
  actor = { color: { set: (red, green, blue) => (this.color = [red, green, blue]) } };
  color = [1, 1, 1];

  constructor(canvas) {
    this.canvas = canvas;
    this.context = canvas.getContext("2d");
  }
  get actions() {
    return this.packet.contract.actions;
  }
  get fitBounds() {
    return this.packet.contract.bounds;
  }
  async load(packet) {
    this.packet = packet;
  }
  fit() {}
  draw(action, seconds) {
    const { canvas, context } = this;
    const [width, height] = [(canvas.width = 394), (canvas.height = 389)];
    context.translate(width / 2, height * 0.89);
    context.rotate(Math.sin(seconds * 6) * 0.1);
    context.fillStyle = `rgb(${this.color.map((channel) => channel * 200).join()})`;
    context.fillRect(-45, -height * 0.78, 90, height * 0.78);
  }
  clear() {
    this.context.clearRect(0, 0, this.canvas.width, this.canvas.height);
  }
}
