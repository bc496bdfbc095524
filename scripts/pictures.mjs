// npm run pictures: takes the tutorial's pictures anew. It works through the lessons in the running workshops, as a user
// would, and keeps where the markers stand. npm run pictures -- ui takes those of one workshop.
import { setUp } from "./setup.mjs";

setUp();
const { buildAll } = await import("./build.mjs");
const { loadModules } = await import("./run-typescript.mjs");
await buildAll();
const [{ module: pictures } = { module: undefined }] = await loadModules("tutorial/testing/pictures.ts");
await pictures.takePictures(process.argv[2]);
