// What the technician's camera sees: a hydraulic power unit with oil below its filter.
import * as three from 'three';
import { RoomEnvironment } from 'three/addons/environments/RoomEnvironment.js';
import { RoundedBoxGeometry } from 'three/addons/geometries/RoundedBoxGeometry.js';

type Place = [x: number, y: number, z: number];

const material = (color: number, roughness = 0.5, metalness = 0) =>
  new three.MeshStandardMaterial({ color, roughness, metalness });
const BLUE = material(0x1a4a78, 0.34);
const GREY = material(0x6c757b, 0.5, 0.2);
const STEEL = material(0xc4c9cc, 0.28, 0.95);
const CAST = material(0x9aa1a5, 0.55, 0.7);
const BLACK = material(0x17191b, 0.55);
const YELLOW = material(0xf2b01e, 0.4);
const RED = material(0xb3261e, 0.4);
const BRASS = material(0xc79a45, 0.3, 0.9);
const OIL = new three.MeshPhysicalMaterial({ color: 0x1c0d02, roughness: 0.03, clearcoat: 1 });

const scene = new three.Scene();

function add(
  geometry: three.BufferGeometry,
  look: three.Material,
  [x, y, z]: Place,
  turn: Place = [0, 0, 0],
) {
  const mesh = new three.Mesh(geometry, look);
  mesh.position.set(x, y, z);
  mesh.rotation.set(...turn);
  mesh.castShadow = mesh.receiveShadow = true;
  scene.add(mesh);
  return mesh;
}

const box = (width: number, height: number, depth: number, radius = 0.008) =>
  new RoundedBoxGeometry(width, height, depth, 4, radius);
/**
 * The first radius is the lower end and top the upper one; different values give a cone, and six
 * sides a hexagonal nut.
 */
const rod = (radius: number, length: number, top = radius, sides = 64) =>
  new three.CylinderGeometry(top, radius, length, sides);
/**
 * A cylinder stands along y. ALONG lays it along x with its top end to the left, and FACING points
 * its top along z, out of the wall.
 */
const ALONG: Place = [0, 0, Math.PI / 2];
const FACING: Place = [Math.PI / 2, 0, 0];

const bolt = (at: Place, size = 0.011, turn?: Place) => add(rod(size, size * 1.1, size, 6), STEEL, at, turn);

function hose(...way: Place[]) {
  const curve = new three.CatmullRomCurve3(way.map((point) => new three.Vector3(...point)));
  // The tube's points are already places in the scene, so its mesh stays at the origin.
  add(new three.TubeGeometry(curve, 80, 0.017, 20), BLACK, [0, 0, 0]);
  for (const end of [0, 1]) {
    const ferrule = add(rod(0.021, 0.06), STEEL, curve.getPoint(end).toArray());
    // A ferrule is a cylinder along y, so turning y into the curve's tangent lines it up with the
    // hose. Both vectors have length 1, as setFromUnitVectors requires.
    ferrule.quaternion.setFromUnitVectors(new three.Vector3(0, 1, 0), curve.getTangent(end));
  }
}

/** A flat sign, drawn in hundredths of its height. */
function sign(
  [width, height]: [number, number],
  at: Place,
  turn: Place,
  draw: (pen: CanvasRenderingContext2D, wide: number) => void,
) {
  const canvas = document.createElement('canvas');
  canvas.height = 512;
  // The canvas keeps the proportions of the sign, or the writing would be stretched: 0.3 by 0.15
  // gives 1024 by 512 pixels.
  canvas.width = (512 * width) / height;
  const pen = canvas.getContext('2d')!;
  // 512 / 100 = 5.12, so draw works with a height of 100 whatever the sign's size; the plate of
  // 0.3 by 0.15 is then 200 wide.
  pen.scale(5.12, 5.12);
  pen.textAlign = 'center';
  draw(pen, (100 * width) / height);
  const map = new three.CanvasTexture(canvas);
  // Canvas colours are sRGB. Without this they would be taken as linear and come out too pale.
  map.colorSpace = three.SRGBColorSpace;
  map.anisotropy = 8;
  const look = new three.MeshStandardMaterial({ map, roughness: 0.45, transparent: true });
  // The plane would cast the shadow of its whole rectangle, even where the drawing is transparent,
  // as around the round dial.
  add(new three.PlaneGeometry(width, height), look, at, turn).castShadow = false;
}

function hall() {
  add(new three.PlaneGeometry(9, 9), material(0x8d8f8c, 0.75), [0, 0, 0], [-Math.PI / 2, 0, 0]);
  add(new three.PlaneGeometry(9, 4), material(0xb9bdb8, 0.9), [0, 2, -1.15]);
  // This lower strip lies 0.005 in front of the wall; in the same plane the two would flicker into
  // each other.
  add(new three.PlaneGeometry(9, 1.05), material(0x5f7872, 0.8), [0, 0.52, -1.145]);
  for (const [height, look] of [
    [1.62, STEEL],
    [1.72, BRASS],
  ] as const) {
    add(rod(0.022, 9), look, [0, height, -1.08], ALONG);
    for (const x of [-1.2, -0.3, 0.6, 1.5]) add(box(0.04, 0.07, 0.08), GREY, [x, height, -1.1]);
  }
  add(box(0.55, 0.8, 0.2), material(0xbfc4c4, 0.45), [-0.75, 0.95, -1.05]);
  add(box(0.09, 0.09, 0.02), YELLOW, [-0.62, 1.18, -0.94]);
  add(rod(0.03, 0.04), RED, [-0.62, 1.18, -0.92], FACING);
  add(rod(0.014, 0.02), material(0x2e9e57, 0.3), [-0.78, 1.18, -0.945], FACING);
}

function tank() {
  // The body reaches from 0.14 to 0.70 in height and the lid from there to 0.73. Whatever stands
  // on the tank is placed by that upper height.
  add(box(1.3, 0.56, 0.74, 0.03), BLUE, [0, 0.42, 0]);
  add(box(1.36, 0.03, 0.8, 0.01), BLUE, [0, 0.715, 0]);
  for (const x of [-0.64, -0.32, 0, 0.32, 0.64]) for (const z of [-0.37, 0.37]) bolt([x, 0.735, z]);
  // The front of the tank is at z = 0.37, so the plate floats 0.002 before it.
  sign([0.3, 0.15], [0.02, 0.55, 0.372], [0, 0, 0], (pen, wide) => {
    pen.fillStyle = '#e9ecec';
    pen.fillRect(0, 0, wide, 100);
    pen.fillStyle = '#1b2a38';
    pen.font = 'bold 46px Roboto, Arial, sans-serif';
    pen.fillText('HP 180', wide / 2, 52);
    pen.font = '20px Roboto, Arial, sans-serif';
    pen.fillText('180 bar   45 l/min', wide / 2, 84);
  });
}

function motor() {
  const [x, y, z] = [-0.32, 0.93, -0.1];
  add(rod(0.135, 0.4), GREY, [x, y, z], ALONG);
  for (let fin = 0; fin < 40; fin++) {
    const angle = (fin / 40) * 2 * Math.PI;
    const at: Place = [x, y + Math.sin(angle) * 0.145, z + Math.cos(angle) * 0.145];
    // The turn by -angle points the fin's depth away from the axis. Fins reach from 0.128 to 0.162
    // around it, so their feet sink into the body of radius 0.135 and leave no gap.
    add(box(0.37, 0.005, 0.034, 0.002), GREY, at, [-angle, 0, 0]);
  }
  add(rod(0.165, 0.09), GREY, [x - 0.24, y, z], ALONG);
  add(rod(0.165, 0.025), GREY, [x + 0.2, y, z], ALONG);
  add(box(0.15, 0.08, 0.13, 0.012), GREY, [x, y + 0.19, z]);
  for (const side of [-0.14, 0.14]) add(box(0.06, 0.05, 0.34), GREY, [x + side, 0.755, z]);
  // ALONG turns the wide top end, 0.14, towards the motor, and the bell narrows to 0.1 on the side
  // of the pump.
  add(rod(0.1, 0.1, 0.14), CAST, [x + 0.26, y, z], ALONG);
  add(rod(0.075, 0.13), CAST, [x + 0.37, y, z], ALONG);
}

function valves() {
  add(box(0.24, 0.17, 0.16), CAST, [0.36, 0.815, -0.16]);
  for (const x of [0.3, 0.42]) {
    add(box(0.075, 0.07, 0.12), BLACK, [x, 0.935, -0.15]);
    add(rod(0.022, 0.05), STEEL, [x, 0.935, -0.07], FACING);
  }
  for (const x of [0.26, 0.46]) for (const y of [0.76, 0.87]) bolt([x, y, -0.078], 0.009, FACING);
  hose([0.05, 1.0, -0.1], [0.08, 1.16, -0.08], [0.2, 1.14, -0.2], [0.24, 0.98, -0.22], [0.25, 0.9, -0.22]);
  hose([0.48, 0.82, -0.16], [0.6, 0.84, -0.15], [0.72, 0.74, -0.1], [0.76, 0.4, 0], [0.8, 0.05, 0.1]);
  hose([0.48, 0.78, -0.2], [0.63, 0.8, -0.22], [0.8, 0.66, -0.2], [0.86, 0.3, -0.1], [0.95, 0.05, 0.05]);
}

function gauge() {
  const [x, y, z] = [0.17, 1.0, 0.07];
  add(rod(0.011, 0.24), BRASS, [x, 0.84, z]);
  add(rod(0.018, 0.03, 0.018, 6), BRASS, [x, 0.915, z]);
  // This leans the case as the dial's own turn below does: a cylinder faces along y and a plane
  // along z, so the same direction needs different angles. Change both together.
  const turn: Place = [Math.PI / 2 - 0.18, 0, -0.2];
  add(rod(0.078, 0.042), STEEL, [x, y, z], turn);
  // The offset follows the direction the case faces and is about 0.023 long. Half the case is
  // 0.021, so the dial lies just before its front.
  sign([0.138, 0.138], [x + 0.0045, y + 0.004, z + 0.0225], [-0.18, 0.2, 0], (pen) => {
    pen.translate(50, 50);
    pen.fillStyle = '#fbfbf8';
    pen.beginPath();
    // 7 is more than a full turn of 2 * PI, so the circle closes.
    pen.arc(0, 0, 50, 0, 7);
    pen.fill();
    pen.fillStyle = pen.strokeStyle = '#20262b';
    pen.font = 'bold 11px Roboto, Arial, sans-serif';
    const START = 0.75 * Math.PI;
    // Canvas angles grow clockwise. The scale starts at 135 degrees, lower left, and sweeps 270:
    // 125 bar points straight up, 250 bar to the lower right, and the needle's 118 bar just left
    // of the top.
    const angleOf = (bar: number) => START + (bar / 250) * 1.5 * Math.PI;
    for (let bar = 0; bar <= 250; bar += 10) {
      const [across, down] = [Math.cos(angleOf(bar)), Math.sin(angleOf(bar))];
      // The rest is 0 at the marks with a number: 50 gets a thick line inwards to 37, while 60
      // gets a thin one to 40.
      pen.lineWidth = bar % 50 ? 1 : 2.4;
      pen.beginPath();
      pen.moveTo(across * 45, down * 45);
      pen.lineTo(across * (bar % 50 ? 40 : 37), down * (bar % 50 ? 40 : 37));
      pen.stroke();
      if (bar % 50 === 0) pen.fillText(String(bar), across * 27, down * 27 + 4);
    }
    pen.fillText('bar', 0, 36);
    pen.strokeStyle = '#c6281c';
    pen.lineWidth = 4;
    pen.lineCap = 'round';
    pen.beginPath();
    pen.moveTo(0, 0);
    pen.lineTo(Math.cos(angleOf(118)) * 36, Math.sin(angleOf(118)) * 36);
    pen.stroke();
    pen.beginPath();
    pen.arc(0, 0, 6, 0, 7);
    // Only strokeStyle became red, so the hub is filled with the dark ink of the scale.
    pen.fill();
  });
}

/**
 * The parts stack up from 0.75, just above the lid at 0.73. The oil drops are spheres centred at
 * 0.731 and pressed to a twentieth of their height, so the largest, of radius 0.1, rises only
 * 0.005 above that.
 */
function filter() {
  const [x, z] = [0.42, 0.16];
  add(rod(0.062, 0.2), YELLOW, [x, 0.87, z]);
  add(rod(0.05, 0.02, 0.062), YELLOW, [x, 0.76, z]);
  add(rod(0.074, 0.055), CAST, [x, 0.995, z]);
  add(rod(0.03, 0.03, 0.03, 6), STEEL, [x, 1.035, z]);
  for (let place = 0; place < 4; place++) {
    // The half step puts the bolts at 45, 135, 225 and 315 degrees.
    const angle = (place + 0.5) * (Math.PI / 2);
    bolt([x + Math.cos(angle) * 0.056, 1.026, z + Math.sin(angle) * 0.056], 0.009);
  }
  hose([0.35, 1.0, 0.13], [0.3, 1.01, 0.08], [0.29, 0.98, -0.02], [0.3, 0.9, -0.05]);
  // Round drops, flattened: they shine as a puddle does.
  for (const [across, along, size] of [
    [0, 0.05, 0.1],
    [0.07, 0.09, 0.06],
    [-0.07, 0.1, 0.055],
    [0.01, 0.14, 0.05],
    [0.13, 0.13, 0.016],
    [-0.12, 0.16, 0.012],
  ] as const)
    add(new three.SphereGeometry(size, 48, 24), OIL, [x + across, 0.731, z + along]).scale.y = 0.05;
}

function cap() {
  add(rod(0.05, 0.035), BLACK, [-0.5, 0.75, 0.22]);
  add(rod(0.035, 0.05), STEEL, [-0.5, 0.77, 0.22]);
  add(rod(0.05, 0.03, 0.045), BLACK, [-0.5, 0.8, 0.22]);
}

// The builders share only the scene and the materials, and all of them must have run before the
// single render below.
for (const build of [hall, tank, motor, valves, gauge, filter, cap]) build();

// Many weak lamps side by side throw the soft shadows of a long one.
for (let lamp = 0; lamp < 6; lamp++) {
  const light = new three.DirectionalLight(0xfff4e2, 0.5);
  // The lamps form a grid of three by two: x is -1.3, -0.8 or -0.3, and z is 0.9 or 1.4.
  light.position.set(-1.3 + (lamp % 3) * 0.5, 3, 0.9 + Math.floor(lamp / 3) * 0.5);
  light.castShadow = true;
  light.shadow.mapSize.set(2048, 2048);
  // Shadows are worked out only inside this box around the lamp's line to the origin. A larger box
  // would spread the same map over more room and coarsen the edges.
  Object.assign(light.shadow.camera, { left: -1.6, right: 1.6, top: 1.6, bottom: -1.6, near: 0.5, far: 6 });
  // Both offsets keep surfaces from shading themselves in stripes; larger ones would loosen
  // shadows from the things that cast them.
  light.shadow.bias = -0.0006;
  light.shadow.normalBias = 0.004;
  light.shadow.radius = 4;
  scene.add(light);
}

/**
 * The buffer is kept because the screenshot is taken some time after the only render.
 */
const renderer = new three.WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
renderer.setSize(innerWidth, innerHeight);
renderer.shadowMap.enabled = true;
renderer.shadowMap.type = three.PCFShadowMap;
renderer.toneMapping = three.ACESFilmicToneMapping;
renderer.toneMappingExposure = 1;
document.body.append(renderer.domElement);
/**
 * The blurred room gives the metals something to reflect; with lamps alone they would look almost
 * black.
 */
const sky = new three.PMREMGenerator(renderer).fromScene(new RoomEnvironment(), 0.03);
scene.environment = sky.texture;
scene.environmentIntensity = 0.34;

const camera = new three.PerspectiveCamera(43, innerWidth / innerHeight, 0.05, 20);
camera.position.set(0.6, 1.42, 1.45);
camera.lookAt(0.12, 0.8, 0);
renderer.render(scene, camera);
// drawMachine waits for this title, so it must come after the render, or an empty page could be
// photographed.
document.title = 'Drawn';
