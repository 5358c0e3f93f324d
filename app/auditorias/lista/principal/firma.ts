// Quién firma cada auditoría: las que no lo dicen, y ponerlo.

import { noContestoLaNube } from '../../../cimientos/nube/comun/conexion.ts';
import { quienLaFirmaba } from '../../../cimientos/nube/comun/derechos.ts';
import { nombreLimpio } from '../../../cimientos/nube/comun/palabras.ts';
import type { CloudConfig, CuentaLeida, WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { esAuxiliar } from '../../../cimientos/nube/comun/yo.ts';
import type { SinSocio } from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import {
  leerNegativa,
  porQueNo,
  ultimoJson,
} from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import { type Respuestas, YA_NO_ESTA } from '../../../cimientos/puente/comun/tabla.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { equipo as tabla } from '../comun/puente.ts';

interface Piezas {
  estado: Estado;
  programa: CorrerPrograma;
  auditorias: () => Promise<ListaDeAuditorias>;
  /** Trae lo que ya se decidió de esa auditoría en las demás compus. */
  juntar: (trabajo: string) => Promise<unknown>;
  /** Las que llevan las demás compus del despacho. */
  enOtrasCompus: () => Promise<SinSocio['otras']>;
  configNube: () => Promise<CloudConfig | null>;
  /** Quién es la persona en su despacho; null si no se sabe. */
  quien: () => Promise<WhoAmI | null>;
  /** Su cuenta, como la dijo la nube la última vez. */
  cuenta: () => Promise<CuentaLeida | null>;
  /** Los socios de hoy: lo que firma quien ya no lo es espera a otro. */
  socios: () => Promise<unknown>;
  sigueSiendoSocio: (id: string) => boolean;
  /** Quien lo pone, para el programa. */
  persona: () => Promise<string>;
  decirDeQuienEs: (trabajo: string) => void;
  /** Espera a que el panel ya diga quién la firma. */
  yaSeLee: () => Promise<void>;
}

const LIMITE = 60_000;
/** Lo más que se espera a saber quiénes son socios hoy, o qué decidieron las demás compus. */
const PACIENCIA = 5000;
const PERSONA = /^(?:titular|p[0-9a-f]{8}|p[0-9]+)$/;
const ELIGE = 'Elige uno de los socios del despacho.';
const NO_LE_TOCA = 'Quién la firma lo pone el encargado, un socio o el titular.';
const NO_SE_PUDO = 'No se pudo poner quién la firma; intenta otra vez.';
export const SIN_RESPUESTA =
  'No se pudo poner quién la firma: la nube no contesta. Revisa tu internet y vuelve a intentarlo.';
const SIN_NUBE =
  'No se pudo poner quién la firma: esta compu no está conectada a la nube de tu despacho. Conéctala en “Tu cuenta”.';

const recortar = (texto: unknown, letras: number): string =>
  Array.from(
    String(texto ?? '')
      .replace(/\s+/g, ' ')
      .trim(),
  )
    .slice(0, letras)
    .join('');

/** Por qué el programa no pudo preguntarle a la nube, o null si fue por otra cosa. */
export function porQueSinSocio(por: string, conNube: boolean): string | null {
  if (por === 'sin_nube') return conNube ? SIN_RESPUESTA : SIN_NUBE;
  return noContestoLaNube(por) ? SIN_RESPUESTA : null;
}

export function crearFirma(
  piezas: Piezas,
): Pick<Respuestas<typeof tabla>, 'sinSocio' | 'ponerSocioFirma'> {
  const leToca = async () => !esAuxiliar(await piezas.cuenta());

  return {
    async sinSocio() {
      if (!(await leToca())) return { locales: [], otras: [], decide: false };
      const [yo, { auditorias }] = await Promise.all([
        ...([piezas.quien(), piezas.auditorias()] as const),
        aLoMas(PACIENCIA, piezas.socios()).catch(() => {}),
      ]);
      // Con los socios ya leídos: de ellos depende a cuáles les falta.
      const otras = await piezas.enOtrasCompus().catch(() => []);
      const locales = auditorias
        .filter(({ existe, prueba }) => existe && !prueba)
        .flatMap(({ trabajo, empresa, ejercicios, cerrados, conCambio, firmas }) =>
          ejercicios
            .filter(uno => {
              const firma = firmas[uno];
              // Con un cambio abierto en su legajo, lo que se corrija también puede llevar su firma.
              const sigue = !cerrados[uno] || conCambio?.[uno];
              return sigue && !(firma && piezas.sigueSiendoSocio(firma.persona_id));
            })
            .map(ejercicio => {
              const firmaba = quienLaFirmaba(firmas[ejercicio]);
              return {
                trabajo: comoTrabajo(trabajo, ejercicio),
                titulo: `${empresa}, ${ejercicio}`,
                ejercicio,
                ...(firmaba && { firmaba }),
              };
            }),
        );
      const decide = !!yo && !yo.sinNube && (yo.decide ?? yo.rol === 'socio');
      const porLeer = auditorias.some(
        ({ falla, ejercicios }) =>
          (falla === 'leyendo' || falla === 'callada') && ejercicios.length === 0,
      );
      return { locales, otras, decide, ...(porLeer && { porLeer }) };
    },

    async ponerSocioFirma({ persona, nombre, razon, trabajo: pedida, actual }) {
      if (!PERSONA.test(String(persona))) return { error: ELIGE };
      // Antes de esperar nada: después ya puede ser otra.
      const trabajo = actual ? piezas.estado.carpeta : pedida;
      if (!(await leToca())) return { error: NO_LE_TOCA };
      const { auditorias } = await piezas.auditorias();
      if (!trabajo || !auditorias.some(una => una.trabajo === trabajo && una.existe && !una.falla))
        return { error: YA_NO_ESTA };
      const quien = recortar((await piezas.quien())?.nombre || nombre, 120) || 'el titular';
      const porque = recortar(razon, 600);
      // Quien contesta que faltaba no cambia al que alguien ya puso en otra compu: el programa lo dice si ya se sabe aquí.
      if (!porque) await aLoMas(PACIENCIA, piezas.juntar(trabajo)).catch(() => {});
      const args = ['socio', '--persona', String(persona), '--quien', quien];
      const { codigo, salida } = await piezas.programa(
        'alta.py',
        [...args, ...(porque ? ['--razon', porque] : []), '--json'],
        { cwd: trabajo, limite: LIMITE, persona: await piezas.persona() },
      );
      const dicho = codigo === 0 ? ultimoJson(salida) : null;
      const socio = esRegistro(dicho) && esRegistro(dicho.socio_firma) && dicho.socio_firma;
      if (!socio) {
        const { por } = leerNegativa(salida);
        const conNube = (await piezas.configNube()) !== null;
        return { error: porQueSinSocio(por, conNube) ?? porQueNo(salida, NO_SE_PUDO) };
      }
      piezas.decirDeQuienEs(trabajo);
      const suyo = { persona_id: String(socio.persona_id), nombre: nombreLimpio(socio.nombre) };
      await piezas.yaSeLee();
      return { ok: true, socio: suyo };
    },
  };
}
