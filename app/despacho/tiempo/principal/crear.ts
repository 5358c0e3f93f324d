// Lo que lleva cada auditoría, para la nube del despacho; sin ella, el informe sale de las de esta compu.
import { join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { identidad, plano } from '../../../cimientos/nube/comun/nombres.ts';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import {
  mandarTiempo as alaNube,
  tiempo as deLaNube,
} from '../../../cimientos/nube/principal/cuenta.ts';
import { huellaDe, miHuellaCompu } from '../../../cimientos/nube/principal/huellas.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { abiertosDe, anoPedido, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { comoTrabajo, mudada, partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { type InformeDeTiempo, informe } from '../comun/informe.ts';
import type { tiempo as tabla } from '../comun/puente.ts';
import { paraVer } from '../comun/vista.ts';
import { loDeEsta } from './de_otra_compu.ts';
import { resumen } from './resumen.ts';

const HORAS_MAX = 20_000;
const LIMITE_MS = 60_000;
const PENDIENTES = 50;
const SIN_HORAS = 'Escribe cuántas horas cobra tu despacho por una auditoría (un número).';
const NO_SE_GUARDO = 'No se pudieron guardar las horas: revisa que haya lugar en la compu.';
const DEL_GASTO = ['puntos', 'pct_semana', 'veces'] as const;

type Piezas = Pick<Base, 'conocida' | 'datos' | 'programa' | 'registro'> & {
  puerta: Puerta;
  configNube: () => Promise<CloudConfig | null>;
};

/** Las horas que se pueden guardar, o null si no es un número que sirva. */
export function horasDe(dichas: unknown): number | null {
  const horas = Math.round(Number(dichas));
  return horas >= 1 && horas <= HORAS_MAX ? horas : null;
}

export const noSonHoras = { error: SIN_HORAS };

export function crearTiempoAhorrado(piezas: Piezas) {
  const { conocida, configNube, datos, programa, puerta, registro } = piezas;
  /** Sólo para una compu sin nube. */
  const locales = crearCuaderno(join(datos, 'tiempo.json'), dicho => ({
    horas_por_auditoria: horasDe(esRegistro(dicho) ? dicho.horas_por_auditoria : null),
  }));

  /** Lo que sus papeles gastaron de Claude; si no se sabe, falta. */
  async function gastoDe(trabajo: string, ejercicio: string): Promise<Record<string, unknown>> {
    const orden = ['resumen', '--json', '--ejercicio', ejercicio];
    const { codigo, salida } = await programa('costo.py', orden, {
      cwd: trabajo,
      limite: LIMITE_MS,
    });
    const dicho = codigo === 0 ? ultimoJson(salida) : null;
    if (!esRegistro(dicho) || String(dicho.ejercicio) !== ejercicio) return {};
    return Object.fromEntries(
      DEL_GASTO.flatMap(campo => (dicho[campo] == null ? [] : [[campo, dicho[campo]]])),
    );
  }

  /** De cuáles auditorías, y de cuál año, la nube no tiene lo último, aunque la aplicación se cierre. */
  const porMandar = crearCuaderno(join(datos, 'tiempo_por_mandar.json'), dicho => ({
    trabajos: textos(esRegistro(dicho) ? dicho.trabajos : null),
  }));
  const anotar = (trabajo: string, ejercicio: string, falta: boolean) =>
    porMandar.cambiar(({ trabajos }) => {
      const suya = comoTrabajo(trabajo, ejercicio);
      // Antes se anotaba sólo la carpeta.
      const otros = trabajos.filter(otro => otro !== suya && otro !== trabajo);
      return { trabajos: falta ? [...otros, suya].slice(-PENDIENTES) : otros };
    });

  /** La auditoría cambió de carpeta. */
  const mudar = (deAntes: string, hoy: string) =>
    porMandar.cambiar(({ trabajos }) => ({
      trabajos: trabajos.map(suya => mudada(suya, deAntes, hoy)),
    }));

  /** Contesta si la nube lo recibió. Lo que no llega se vuelve a mandar, entero, más tarde. */
  async function mandarTiempo(trabajo: string): Promise<boolean> {
    const config = await configNube();
    const alta = config && (await registro.leerAlta(trabajo));
    // Las de ejemplo y de prueba no son trabajo del despacho.
    if (!alta || alta.ejemplo || alta.prueba) return false;
    const dicho = anoPedido(trabajo);
    // El último va siempre: con su nombre se conoce a la empresa, aunque ya haya cerrado.
    const ejercicios = dicho
      ? [dicho]
      : [
          ...new Set([
            ...(await abiertosDe(trabajo, alta).catch(() => [])),
            ...ejerciciosDe(alta).slice(-1),
          ]),
        ];
    for (const ejercicio of ejercicios) await anotar(trabajo, ejercicio, true).catch(() => {});
    const empresa = huellaDe(partes(config.licencia)[1], 'empresa', plano(identidad(alta)));
    const deQuien = { empresa, compu: miHuellaCompu(config) };
    let llego = ejercicios.length > 0;
    for (const ejercicio of ejercicios) {
      const [suyo, gasto] = await Promise.all([
        resumen(puerta, trabajo, ejercicio),
        gastoDe(trabajo, ejercicio).catch(() => ({})),
      ]);
      const lleva = { ...suyo, ...gasto };
      const { manda, llego: yaLlego } = await loDeEsta(puerta, trabajo, deQuien, lleva);
      if (await alaNube(config, manda, alta)) {
        await yaLlego().catch(() => {});
        await anotar(trabajo, ejercicio, false).catch(() => {});
      } else llego = false;
    }
    return llego;
  }

  /** Lo que se aprobó sin internet también cuenta, aunque ya no se apruebe nada más en esa auditoría. */
  async function mandarLoQueFalta(): Promise<void> {
    for (const suya of (await porMandar.leer()).trabajos) {
      const { carpeta, ejercicio } = partesDe(suya);
      // Quien entra a otro despacho quita antes las que no le toca ver.
      if (!conocida(carpeta)) continue;
      await enElAno(carpeta, ejercicio, () => mandarTiempo(carpeta)).catch(() => {});
    }
  }

  async function informeLocal(): Promise<InformeDeTiempo> {
    // El papel de prueba se revisa en un minuto: contaría como una auditoría completa.
    const todas = (await registro.auditoriasDeLaCompu()).filter(
      ({ alta }) => alta.ejemplo || !alta.prueba,
    );
    const suyas = todas.flatMap(({ trabajo, alta }) =>
      // Una que no contesta no detiene a las demás.
      ejerciciosDe(alta).map(uno => resumen(puerta, trabajo, uno).catch(() => null)),
    );
    const registros = (await Promise.all(suyas)).filter(uno => uno !== null);
    const { horas_por_auditoria } = await locales
      .leer()
      .catch(() => ({ horas_por_auditoria: null }));
    return informe(registros, horas_por_auditoria);
  }

  const respuestas: Respuestas<typeof tabla> = {
    async tiempo() {
      const config = await configNube();
      return paraVer(config ? await deLaNube(config) : await informeLocal());
    },
    async horasPorAuditoria(dichas) {
      const horas = horasDe(dichas);
      if (horas === null) return noSonHoras;
      const config = await configNube();
      if (config) return paraVer(await deLaNube(config, horas));
      try {
        await locales.cambiar(() => ({ horas_por_auditoria: horas }));
      } catch {
        return { error: NO_SE_GUARDO };
      }
      return paraVer(await informeLocal());
    },
  };
  return { mandarTiempo, mandarLoQueFalta, mudar, respuestas };
}
