/** What the host of smart glasses tells about its device. */
export interface GlassesDevice {
  model?: string;
  manufacturer?: string;
}

/** `vuzix` stands for all smart glasses, `hmt1` for those that are told what to press. */
export function detectGlasses(userAgent: string, { model = '', manufacturer = '' }: GlassesDevice = {}) {
  const hmt1 =
    /T1100|T1200|T21G|MZ1000/.test(userAgent) ||
    /T1100|T1200|T21G/.test(model) ||
    manufacturer.includes('RealWear');
  const vuzix =
    hmt1 || /M100|M300|M400/.test(userAgent) || model.includes('Vuzix') || manufacturer.includes('vuzix');
  return { hmt1, vuzix };
}
