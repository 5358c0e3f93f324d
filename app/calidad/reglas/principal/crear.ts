// Las reglas del despacho: las cambia quien le toca en su nube, y de ahí llegan a todas las auditorías.
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { CloudConfig, Datos } from '../../../cimientos/nube/comun/registros.ts';
import { leer } from '../../../cimientos/nube/principal/cuenta.ts';
import type { MandarEscrito } from '../../../cimientos/nube/principal/escrito.ts';
import { fallo } from '../../../cimientos/nube/principal/pedir.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../../cimientos/nucleo/principal/archivos.ts';
import { prendido } from '../../../cimientos/nucleo/principal/candados.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { reglas as tabla } from '../comun/puente.ts';
import {
  type CambioDeReglas,
  CLAVES_REGLAS,
  type FraseDeVaremo,
  type PesosDeVaremo,
} from '../comun/registros.ts';
import { type DeVaremo, vistaParametros, vistaPuntaje } from '../comun/vista.ts';

const RUTA = '/v1/despacho/politicas';
const VERSION = /^\d{1,4}(\.\d{1,4}){2}$/;

/** Lo que la aplicación trae: se lee cada vez, porque llega otro con cada versión. */
export function deVaremo(recursos: string): DeVaremo {
  const leer = (archivo: string) => leerJsonYa(join(recursos, 'plugin', archivo));
  const [pesos, frases] = [leer('puntaje_polizas.json'), leer('frases_de_la_casa.json')];
  const hayPesos =
    esRegistro(pesos) && Array.isArray(pesos.senales) && prendido(recursos, 'puntaje');
  return {
    pesos: hayPesos ? (pesos as unknown as PesosDeVaremo) : null,
    frases:
      esRegistro(frases) && Array.isArray(frases.frases) ? (frases.frases as FraseDeVaremo[]) : [],
  };
}

/** Sólo lo que se entiende de lo que se pidió cambiar. */
export function cambioDe(dicho: unknown): CambioDeReglas | null {
  if (!esRegistro(dicho)) return null;
  const { pasa, frases, parametros, puntaje } = dicho;
  const cambio = {
    ...Object.fromEntries(
      CLAVES_REGLAS.flatMap(clave =>
        typeof dicho[clave] === 'boolean' ? [[clave, dicho[clave]]] : [],
      ),
    ),
    ...('pasa' in dicho && { pasa: VERSION.test(String(pasa)) ? String(pasa) : null }),
    ...(esRegistro(frases) && { frases }),
    ...(esRegistro(parametros) && { parametros }),
    ...(esRegistro(puntaje) && { puntaje }),
  } as CambioDeReglas;
  return Object.keys(cambio).length > 0 ? cambio : null;
}

const registro = (valor: unknown): Datos => (esRegistro(valor) ? valor : {});

/** Campo por campo: lo que esta persona no tocó queda como está hoy. */
function sobreLoQueHay(hay: Datos, habia: Datos, queda: Datos): Datos {
  const claves = new Set([...Object.keys(hay), ...Object.keys(queda)]);
  return Object.fromEntries(
    [...claves].flatMap(clave => {
      const [hoy, antes, suyo] = [hay[clave], habia[clave], queda[clave]];
      if (esRegistro(hoy) && esRegistro(suyo))
        return [[clave, sobreLoQueHay(hoy, registro(antes), suyo)]];
      const valor = isDeepStrictEqual(suyo, antes) ? hoy : suyo;
      return valor === undefined ? [] : [[clave, valor]];
    }),
  );
}

/** La nube toma completos los porcentajes y los pesos, y alguien más los pudo cambiar mientras se escribían. */
async function conLoDeHoy(
  config: CloudConfig,
  cambio: CambioDeReglas,
  habia: CambioDeReglas['habia'],
): Promise<CambioDeReglas | { error: string }> {
  const grupos = (['parametros', 'puntaje'] as const).filter(cual => cambio[cual] && habia?.[cual]);
  if (grupos.length === 0) return cambio;
  const { datos, error } = await leer(config);
  if (!datos) return { error: error ?? 'No se pudo cambiar la regla' };
  const hoy = registro(datos.politicas);
  const juntos = grupos.map(cual => [
    cual,
    sobreLoQueHay(registro(hoy[cual]), registro(habia![cual]), registro(cambio[cual])),
  ]);
  return { ...cambio, ...Object.fromEntries(juntos) };
}

export async function cambiarReglas(
  config: CloudConfig | null,
  cambio: CambioDeReglas,
  mandarEscrito: MandarEscrito,
  habia?: CambioDeReglas['habia'],
): Promise<{ datos: Datos } | { error: string }> {
  if (!config) return { error: 'Sin la nube de tu despacho, sus reglas no se pueden cambiar.' };
  const suyo = await conLoDeHoy(config, cambio, habia);
  if ('error' in suyo) return suyo;
  const r = await mandarEscrito(config, RUTA, suyo);
  return r.codigo === 200 && typeof r.datos?.fijar_version === 'boolean'
    ? { datos: r.datos }
    : { error: fallo(r, 'No se pudo cambiar la regla') };
}

interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  mandarEscrito: MandarEscrito;
  /** Las deja en esta compu y en sus auditorías. */
  guardarReglas: (politicas: Datos) => Promise<void>;
  deVaremo: () => DeVaremo;
  /** La copia con que un socio ve las auditorías de las demás compus. */
  copiaApagada: () => boolean;
}

export const NO_SE_ENTENDIO = { error: 'No entendí qué regla cambias.' };

export function crearReglasDelDespacho(piezas: Piezas): Respuestas<typeof tabla> {
  const { configNube, copiaApagada, deVaremo: suyas, guardarReglas, mandarEscrito } = piezas;
  /** Uno tras otro: cada respuesta trae todas las reglas, y la de antes no debe quedar encima de la de después. */
  let enTurno: Promise<unknown> = Promise.resolve();
  return {
    async guardarReglas(dicho) {
      const cambio = cambioDe(dicho);
      if (!cambio) return NO_SE_ENTENDIO;
      const suyo = enTurno.then(async () =>
        cambiarReglas(await configNube(), cambio, mandarEscrito, dicho.habia),
      );
      enTurno = suyo.catch(() => {});
      const hecho = await suyo;
      if ('error' in hecho) return hecho;
      // Una auditoría en un disco lento, o que falla, no detiene lo que ya quedó en la nube: se intenta al leer la cuenta.
      void guardarReglas(hecho.datos).catch(() => {});
      const sinCopia = cambio.aprobar_planeacion === true && copiaApagada();
      return { ...conSusVistas(hecho.datos, suyas()), ...(sinCopia && { sinCopia }) };
    },
  };
}

export const conSusVistas = (politicas: Datos, { pesos }: DeVaremo) => ({
  ...politicas,
  ok: true as const,
  parametrosVista: vistaParametros(politicas),
  puntajeVista: vistaPuntaje(politicas, pesos),
});
