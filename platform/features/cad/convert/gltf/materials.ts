import type { Document, Material, Texture, TextureInfo } from '@gltf-transform/core';
import {
  KHRMaterialsUnlit,
  KHRTextureTransform,
  type PBRSpecularGlossiness,
  type Transform,
  type Transmission,
} from '@gltf-transform/extensions';
import sharp from 'sharp';

import type { Look } from './members.ts';

/** What the graphics of every phone take. */
const LONGEST_SIDE = 4096;
const LEAST_ROUGHNESS = 0.6;
const GLASS_OPACITY = 0.5;

/** The texture as PNG or JPEG, which every browser decodes; undefined for a picture that cannot be read. */
async function pictureOf(texture: Texture) {
  const content = texture.getImage();
  if (!content) return undefined;
  const picture = sharp(content);
  const { format, width, height, hasAlpha } = await picture.metadata();
  if (!['png', 'jpeg', 'webp', 'heif'].includes(format)) return undefined;
  if ((format === 'png' || format === 'jpeg') && Math.max(width, height) <= LONGEST_SIDE) {
    // Only reading all of it tells whether it is whole.
    await picture.resize(8, 8).raw().toBuffer();
    return { content, format };
  }
  const plain = hasAlpha ? 'png' : 'jpeg';
  picture.resize(LONGEST_SIDE, LONGEST_SIDE, { fit: 'inside', withoutEnlargement: true });
  return { content: await picture.toFormat(plain).toBuffer(), format: plain };
}

/** Makes materials for the viewer, which has one lamp and no surroundings: in it metal would be black and glass unseen. */
export function createMaterials(target: Document) {
  const materials = new Map<Look, Material>();
  const textures = new Map<Texture, Texture | null>();

  async function copyOf(texture: Texture | null, info: TextureInfo | null) {
    // Surfaces keep only two sets of texture coordinates.
    if (!texture || (info?.getTexCoord() ?? 0) > 1) return null;
    if (!textures.has(texture)) {
      const picture = await pictureOf(texture).catch(() => undefined);
      const copy =
        picture && target.createTexture().setImage(picture.content).setMimeType(`image/${picture.format}`);
      textures.set(texture, copy ?? null);
    }
    return textures.get(texture) ?? null;
  }

  function layOn(copy: TextureInfo | null, info: TextureInfo | null) {
    if (!copy || !info) return;
    copy.setTexCoord(info.getTexCoord()).setWrapS(info.getWrapS()).setWrapT(info.getWrapT());
    copy.setMagFilter(info.getMagFilter()).setMinFilter(info.getMinFilter());
    const moved = info.getExtension<Transform>('KHR_texture_transform');
    if (!moved) return;
    const transform = target.createExtension(KHRTextureTransform).createTransform();
    transform.setOffset(moved.getOffset()).setRotation(moved.getRotation()).setScale(moved.getScale());
    copy.setExtension('KHR_texture_transform', transform.setTexCoord(moved.getTexCoord()));
  }

  async function paint(material: Material, source: Material) {
    const glossy = source.getExtension<PBRSpecularGlossiness>('KHR_materials_pbrSpecularGlossiness');
    const [red, green, blue, alpha] = glossy?.getDiffuseFactor() ?? source.getBaseColorFactor();
    const isGlass =
      (source.getExtension<Transmission>('KHR_materials_transmission')?.getTransmissionFactor() ?? 0) > 0;
    // The viewer sees through whatever has an opacity, also where the file says to ignore it.
    const opacity = source.getAlphaMode() === 'OPAQUE' ? 1 : alpha;
    material
      .setName(source.getName())
      .setBaseColorFactor([red, green, blue, isGlass ? Math.min(opacity, GLASS_OPACITY) : opacity])
      .setAlphaMode(isGlass ? 'BLEND' : source.getAlphaMode())
      .setAlphaCutoff(source.getAlphaCutoff())
      .setRoughnessFactor(Math.max(source.getRoughnessFactor(), LEAST_ROUGHNESS))
      .setNormalScale(source.getNormalScale())
      .setDoubleSided(source.getDoubleSided());
    if (source.getExtension('KHR_materials_unlit')) {
      material.setExtension('KHR_materials_unlit', target.createExtension(KHRMaterialsUnlit).createUnlit());
    }

    const colors = glossy ? glossy.getDiffuseTextureInfo() : source.getBaseColorTextureInfo();
    material.setBaseColorTexture(
      await copyOf(glossy ? glossy.getDiffuseTexture() : source.getBaseColorTexture(), colors),
    );
    layOn(material.getBaseColorTextureInfo(), colors);
    for (const slot of ['Normal', 'Occlusion', 'Emissive'] as const) {
      const info = source[`get${slot}TextureInfo`]();
      material[`set${slot}Texture`](await copyOf(source[`get${slot}Texture`](), info));
      layOn(material[`get${slot}TextureInfo`](), info);
    }
    // Without the picture that says where, the whole part would glow.
    if (material.getEmissiveTexture() || !source.getEmissiveTexture())
      material.setEmissiveFactor(source.getEmissiveFactor());
  }

  return async function materialFor(look: Look): Promise<Material> {
    const known = materials.get(look);
    if (known) return known;
    const material = target.createMaterial().setMetallicFactor(0).setBaseColorFactor([0.7, 0.7, 0.7, 1]);
    materials.set(look, material);
    if (look) await paint(material, look);
    return material;
  };
}
