// Abrir una foto, achicarla y codificarla: lo hace el navegador, que ya sabe leerlas. La toma él mismo
// del disco y trabaja aparte, así que ni la ventana ni la aplicación se detienen.

import type { Marco } from './navegador/vivo.ts';
import type { ComoFoto } from './tipos.ts';

const ACHICAR = `async function (lado, tipo, calidad, deAncho) {
  const foto = await createImageBitmap(this.files[0]).catch(() => null);
  if (!foto) return null;
  const mide = deAncho ? foto.width : Math.max(foto.width, foto.height);
  const escala = Math.min(1, lado / mide);
  const [ancho, alto] = [foto.width, foto.height].map(m => Math.max(1, Math.round(m * escala)));
  const chica = await createImageBitmap(foto, {
    resizeWidth: ancho, resizeHeight: alto, resizeQuality: 'high',
  });
  const lienzo = new OffscreenCanvas(ancho, alto);
  const pincel = lienzo.getContext('2d');
  if (tipo === 'image/jpeg') {
    pincel.fillStyle = '#fff';
    pincel.fillRect(0, 0, ancho, alto);
  }
  pincel.drawImage(chica, 0, 0);
  const lector = new FileReader();
  lector.readAsDataURL(await lienzo.convertToBlob({ type: tipo, quality: calidad }));
  await new Promise(listo => lector.addEventListener('loadend', listo));
  return lector.result.split(',')[1];
}`;

export async function achicarFoto(
  marco: Marco | null,
  ruta: string,
  { lado, tipo, calidad, ancho = false }: ComoFoto,
): Promise<Uint8Array | null> {
  if (!marco) return null;
  const { protocolo, sesion } = marco;
  try {
    const { result: entrada } = await protocolo.pedir(
      'Runtime.evaluate',
      { expression: "Object.assign(document.createElement('input'), { type: 'file' })" },
      sesion,
    );
    const { objectId } = entrada;
    await protocolo.pedir('DOM.setFileInputFiles', { objectId, files: [ruta] }, sesion);
    const { result } = await protocolo.pedir(
      'Runtime.callFunctionOn',
      {
        objectId,
        functionDeclaration: ACHICAR,
        arguments: [lado, tipo, calidad, ancho].map(value => ({ value })),
        awaitPromise: true,
        returnByValue: true,
      },
      sesion,
    );
    void protocolo.pedir('Runtime.releaseObject', { objectId }, sesion).catch(() => {});
    return typeof result.value === 'string' ? Buffer.from(result.value, 'base64') : null;
  } catch {
    return null;
  }
}
