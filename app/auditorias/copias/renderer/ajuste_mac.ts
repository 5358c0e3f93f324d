// Cómo se llama, en Configuración de la Mac, lo que hay que prender para que se lea una carpeta.
const DE_LA_CASA: Readonly<Record<string, string>> = {
  Downloads: 'Carpeta Descargas',
  Documents: 'Carpeta Documentos',
  Desktop: 'Carpeta Escritorio',
};

const deServicio = (servicio: string): string => {
  if (/^onedrive/i.test(servicio)) return 'OneDrive';
  return /^googledrive/i.test(servicio) ? 'Google Drive' : servicio.split('-')[0]!;
};

/** Null si no se sabe cuál es. */
export function ajusteDeLaMac(ruta: string): string | null {
  const [raiz, , ...suyas] = ruta.split('/').filter(Boolean);
  // Son dos: cada uno queda entre sus comillas.
  if (raiz === 'Volumes' && ruta.split('/').filter(Boolean).length > 1)
    return 'Volúmenes de red” o “Volúmenes extraíbles';
  if (raiz !== 'Users') return null;
  const [primera = '', segunda, tercera] = suyas;
  if (primera === 'Library' && segunda === 'CloudStorage' && tercera) return deServicio(tercera);
  if (primera === 'Library' && segunda === 'Mobile Documents' && tercera) return 'iCloud Drive';
  return DE_LA_CASA[primera] ?? null;
}
