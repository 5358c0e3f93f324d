// Dejar listo un LibreOffice recién puesto en la Mac. La marca de descargado se le quita sólo al que pasó
// todas sus revisiones: con ella, la Mac pregunta antes de abrirlo.
import { join } from 'node:path';
import { versionDe } from '../comun/piezas.ts';
import { todoLoQueDice } from './versiones.ts';

/** Quien firma el verdadero: The Document Foundation. */
const EQUIPO_TDF = '7P5S3ZLCN7';
const MINUTO = 60_000;

type Listo = { ok: true; version: string | null } | { error: string; paso: string };

export async function prepararLibreOfficeMac(
  aplicacion: string,
  /** Un perfil aparte: el de la persona no se toca. */
  perfil: string,
  correr: typeof todoLoQueDice = todoLoQueDice,
): Promise<Listo> {
  const corre = (programa: string, args: readonly string[], entorno?: NodeJS.ProcessEnv) =>
    correr(programa, args, { limite: 2 * MINUTO, ...(entorno && { entorno }) });

  const firma = await corre('/usr/bin/codesign', ['--verify', '--deep', '--strict', aplicacion]);
  if (firma.codigo !== 0)
    return {
      paso: 'firma',
      error:
        'LibreOffice no pasó la revisión de su firma (está incompleto o lo cambiaron): Varemo no lo abre. Vuelve a bajarlo.',
    };

  const args = ['--assess', '--type', 'execute', '-vv', aplicacion];
  const { codigo, salida } = await corre('/usr/sbin/spctl', args);
  const notarizada = 'source=Notarized Developer ID';
  if (codigo !== 0 || !salida.includes(notarizada) || !salida.includes(`(${EQUIPO_TDF})`))
    return {
      paso: 'notarizada',
      error:
        'Tu Mac no acepta este LibreOffice como notarizado por The Document Foundation: Varemo no lo abre. Vuelve a bajarlo.',
    };

  const marca = await corre('/usr/bin/xattr', ['-dr', 'com.apple.quarantine', aplicacion]);
  if (marca.codigo !== 0)
    return {
      paso: 'marca',
      error: 'No se le pudo quitar a LibreOffice la marca de descargado.',
    };

  const abierto = await corre(
    join(aplicacion, 'Contents', 'MacOS', 'soffice'),
    [`-env:UserInstallation=${perfil}`, '--headless', '--version'],
    { ...process.env, PYTHONDONTWRITEBYTECODE: '1' },
  );
  if (abierto.codigo !== 0 || !abierto.salida.includes('LibreOffice'))
    return {
      paso: 'arranca',
      error:
        'LibreOffice pasó sus revisiones pero no arrancó: vuelve a intentarlo; si sigue, manda el diagnóstico.',
    };
  return { ok: true, version: versionDe(abierto.salida) };
}
