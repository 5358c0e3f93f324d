// Una foto, del tamaño en que todavía se lee una etiqueta: la de la cámara entera no cabe en un envío.
const LADO = 1600;

export async function fotoChica(archivo: Blob): Promise<string> {
  const imagen = await createImageBitmap(archivo);
  const escala = Math.min(1, LADO / Math.max(imagen.width, imagen.height));
  const lienzo = document.createElement('canvas');
  lienzo.width = Math.round(imagen.width * escala);
  lienzo.height = Math.round(imagen.height * escala);
  lienzo.getContext('2d')!.drawImage(imagen, 0, 0, lienzo.width, lienzo.height);
  imagen.close();
  // Dibujada otra vez, ya no dice dónde ni con qué se tomó.
  return lienzo.toDataURL('image/jpeg', 0.8).split(',')[1]!;
}
