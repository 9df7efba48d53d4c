import { Line, Material, Mesh, Sprite, Texture, type Object3D } from 'three';

/** Takes an object out of the scene, and frees what the graphics card holds of it and its children. */
export function dispose(root: Object3D) {
  root.removeFromParent();
  root.traverse((object) => {
    if (!(object instanceof Mesh || object instanceof Line || object instanceof Sprite)) return;
    object.geometry.dispose();
    if (!(object.material instanceof Material)) return;
    for (const value of Object.values(object.material)) if (value instanceof Texture) value.dispose();
    object.material.dispose();
  });
}
