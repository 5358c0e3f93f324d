// El rastro que deja aquí lo que se decidió a distancia, como lo enseña el panel de esta auditoría.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { deMemoria, desde, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import { rastroParaElVisor } from '../comun/rastro.ts';
import type { DelRastro, RemoteTrailRow } from '../comun/registros.ts';

const RASTRO = join('_control', 'decisiones_remotas.jsonl');
const MINUTO = 60_000;

/** De cada decisión vale su último renglón; uno cortado no se lleva a los demás. */
export function leerRastro(texto: string): DelRastro[] {
  const suyas = new Map<string, DelRastro>();
  for (const renglon of texto.split('\n')) {
    try {
      const dicho: unknown = JSON.parse(renglon);
      if (esRegistro(dicho) && typeof dicho.id === 'string')
        suyas.set(dicho.id, dicho as unknown as DelRastro);
    } catch {
      // Se estaba escribiendo, o se cortó.
    }
  }
  return [...suyas.values()];
}

/** Dos renglones seguidos pueden tener la misma hora: su tamaño los distingue. */
const huella: Fuente<string> = async ({ puerta, trabajo }) => {
  const datos = await puerta.datos(join(trabajo, RASTRO));
  return datos ? `${datos.cambio}|${datos.bytes}` : '';
};

const NINGUNA: RemoteTrailRow[] = [];

export function claveDelRastro(): Fuente<RemoteTrailRow[]> {
  const rastro = desde([huella], async (hay, { ejercicio, puerta, trabajo }) =>
    leerRastro((hay && (await puerta.leer(join(trabajo, RASTRO)))) || '').filter(
      // Con dos años abiertos, cada uno enseña lo suyo.
      una => !una.ejercicio || !ejercicio || una.ejercicio === ejercicio,
    ),
  );
  // Cada uno dice cuánto hace, y sale a los 30 días.
  const rato = deMemoria(() => Math.floor(Date.now() / MINUTO));
  return desde([rastro, rato], todas =>
    todas.length > 0 ? rastroParaElVisor(todas, Date.now()) : NINGUNA,
  );
}
