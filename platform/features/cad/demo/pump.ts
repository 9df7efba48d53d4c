/*
 * Draws a pump as a tree of named parts, writes that tree into a glTF document in memory and
 * passes the binary file to convertGltf. Groups become nodes without a mesh or matrix, and parts
 * become nodes with both, so a part's matrix holds its place in the whole model. The machine's
 * axis is x, which is why most shapes are turned to the right.
 */
import { Document, NodeIO, type Node, type Scene } from '@gltf-transform/core';
import { Color, SRGBColorSpace } from 'three';

import type { Paint } from '../convert/archives.ts';
import { isGroup, type Member } from '../convert/assembly.ts';
import { convertGltf, primitiveOf } from '../convert/gltf/convertGltf.ts';
import type { Report } from '../convert/job.ts';
import { around, FACING, PAINTS, part, shapesOf } from './shapes.ts';

/** A centrifugal pump with its motor, in millimetres. */
function pump(): Member<Paint>[] {
  // One roundness serves for all, since the model is written once, before convertGltf gets it.
  const { block, bolt, gear, ring, rod } = shapesOf(40);
  const { green, lightBlue, steel, darkSteel, brass, red } = PAINTS;
  const { right, up } = FACING;
  // The circle's two coordinates serve as y and z here, because the bolts stand around the x axis.
  // At 222 their heads rest on the outer face of the front cover, which is 12 deep around 216.
  const bolts = around(6, 92).map((at, place) =>
    part(`Bolt-${place + 1}`, bolt(10, 30), darkSteel, [222, at.x, at.y], right),
  );
  // Along x the pump's parts touch: back plate 128 to 140, casing to 210, front cover to 222,
  // inlet to 282, flange to 296. The shaft runs from -240 to 200 and so passes through the
  // coupling into the impeller.
  return [
    part('Baseplate', block(560, 24, 240), darkSteel, [0, -132, 0]),
    {
      name: 'Motor',
      members: [
        part('Stator', gear(30, 88, 30, 220), lightBlue, [-110, 0, 0], right),
        part('Fan-cover', rod(96, 50), lightBlue, [-245, 0, 0], right),
        part('End-shield', ring(90, 14, 16), lightBlue, [8, 0, 0], right),
        part('Terminal-box', block(90, 44, 80), steel, [-100, 110, 0]),
        part('Motor-foot', block(180, 40, 150), lightBlue, [-110, -100, 0]),
        part('Shaft', rod(14, 440), steel, [-20, 0, 0], right),
        part('Coupling', ring(36, 14, 56), red, [70, 0, 0], right),
      ],
    },
    {
      name: 'Pump',
      members: [
        part('Back-plate', ring(108, 14, 12), green, [134, 0, 0], right),
        part('Casing', ring(108, 82, 70), green, [175, 0, 0], right),
        part('Impeller', gear(7, 60, 14, 40), brass, [175, 0, 0], right),
        part('Front-cover', ring(108, 32, 12), green, [216, 0, 0], right),
        part('Inlet', ring(40, 32, 60), green, [252, 0, 0], right),
        part('Inlet-flange', ring(66, 32, 14), steel, [289, 0, 0], right),
        part('Outlet', ring(32, 24, 80), green, [175, 138, 0], up),
        part('Outlet-flange', ring(56, 24, 14), steel, [175, 185, 0], up),
        part('Pump-foot', block(70, 26, 130), green, [175, -107, 0]),
        { name: 'Cover bolts', members: bolts },
      ],
    },
  ];
}

/** Written as a glTF file first, and then converted like anybody's upload. */
export async function convertPump(_: Buffer, name: string, report: Report) {
  const document = new Document();

  // Goes down the tree and attaches each node to its parent, so the document keeps the groups and
  // the order of the members.
  function fill(parent: Scene | Node, members: Member<Paint>[]) {
    for (const member of members) {
      const node = document.createNode(member.name);
      parent.addChild(node);
      if (isGroup(member)) fill(node, member.members);
      else {
        // Paints are in sRGB, but glTF takes its base colour factor as linear; three converts on
        // setRGB. The alpha stays 1, so a paint's opacity would be lost here; none of the pump's
        // paints has one.
        const { r, g, b } = new Color().setRGB(...member.look.color, SRGBColorSpace);
        const material = document.createMaterial().setBaseColorFactor([r, g, b, 1]);
        node.setMesh(
          document.createMesh().addPrimitive(primitiveOf(member.geometry, document).setMaterial(material)),
        );
        if (member.matrix) node.setMatrix(member.matrix.elements);
      }
    }
  }

  fill(document.createScene(), pump());
  return convertGltf(Buffer.from(await new NodeIO().writeBinary(document)), name, report);
}
