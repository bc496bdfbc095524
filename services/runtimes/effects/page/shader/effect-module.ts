// A vortex of light on the ground with a column of sparks above it.
import type { ShaderDefinition } from "./realtime-shader-runtime.ts";

const FRAGMENT = `
precision highp float;
uniform vec2 size, pan;
uniform float focal, time, speed, twist;
uniform vec3 eye, ahead, right, up;

float hash(vec2 p) { return fract(sin(dot(p, vec2(127.1, 311.7))) * 43758.5453); }
float noise(vec2 p) {
  vec2 cell = floor(p), share = fract(p);
  share = share * share * (3.0 - 2.0 * share);
  return mix(
    mix(hash(cell), hash(cell + vec2(1, 0)), share.x),
    mix(hash(cell + vec2(0, 1)), hash(cell + vec2(1, 1)), share.x),
    share.y
  );
}

void main() {
  vec2 pixel = gl_FragCoord.xy - size * 0.5 + pan * vec2(-1.0, 1.0);
  vec3 ray = normalize(ahead * focal + right * pixel.x + up * pixel.y);
  float clock = time * speed;
  float grown = smoothstep(0.0, 0.35, time) * (1.0 - smoothstep(1.5, 2.0, time));
  vec3 light = vec3(0.0);

  float away = -eye.y / ray.y;
  if (away > 0.0) {
    vec2 ground = (eye + ray * away).xz / 190.0;
    float distance = length(ground);
    float angle = atan(ground.y, ground.x) + twist / (distance + 0.35) + clock * 2.4;
    float arms = pow(0.5 + 0.5 * cos(angle * 3.0 + noise(ground * 5.0 + clock) * 2.0), 3.0);
    float disc = smoothstep(1.05, 0.2, distance) * smoothstep(0.02, 0.28, distance);
    light += mix(vec3(0.16, 0.32, 1.0), vec3(0.72, 0.95, 1.0), arms) * arms * disc * 1.5;
    light += vec3(0.45, 0.8, 1.0) * exp(-pow((distance - 0.98) * 16.0, 2.0)) * 0.9;
  }

  // The column: the ray's nearest point to the upright axis.
  vec2 flat_ = ray.xz;
  float nearest = -dot(eye.xz, flat_) / max(dot(flat_, flat_), 0.0001);
  vec3 point = eye + ray * nearest;
  float off = length(point.xz) / (46.0 + 26.0 * sin(point.y * 0.02 + clock * 3.0));
  float height = smoothstep(-6.0, 24.0, point.y) * (1.0 - smoothstep(120.0, 330.0, point.y));
  float flow = 0.35 + 0.9 * noise(vec2(atan(point.z, point.x) * 2.0 + clock, point.y * 0.03 - clock * 4.0));
  light += vec3(0.42, 0.72, 1.0) * exp(-off * off * 2.2) * height * flow;

  light *= grown;
  gl_FragColor = vec4(light, clamp(max(light.r, max(light.g, light.b)), 0.0, 1.0));
}`;

const definition: ShaderDefinition = {
  defaultView: "action",
  render(stage, _seconds, parameters) {
    const numberOf = (name: string, otherwise: number) =>
      typeof parameters[name] === "number" ? parameters[name] : otherwise;
    stage.shade(FRAGMENT, { speed: numberOf("speed", 1), twist: numberOf("twist", 1.6) });
  },
};

Object.assign(globalThis, { TovikEffectModule: definition });
