// Contestar desde aquí algo de otra compu, y pasarle una pregunta del asistente de ésta a alguien más.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Firmante } from '../../../cimientos/sellos/principal/persona.ts';
import type { Contestado, entreCompus } from '../comun/puente.ts';
import type { Respondida } from '../comun/registros.ts';

type Contesta = Pick<
  Respuestas<typeof entreCompus>,
  'responderEquipo' | 'pasarPregunta' | 'escogerPapel'
>;

const SIN_AUDITORIA = 'Primero elige una auditoría.';
const NO_SE_GUARDO = 'No se pudo guardar; intenta otra vez.';
const APAGADO = 'Lo de otras compus está apagado en esta versión.';
const LIMITE = 120_000;
const PACIENCIA = 3000;

type Piezas = Pick<Base, 'anotar' | 'conocida' | 'datos' | 'programaConCarpetas'> &
  Pick<Firmante, 'quienFirma'> & {
    /** Lo que falta de anotar del tiempo que tuvo abierto cada papel. */
    anotarTiempo: (trabajo: string) => Promise<unknown>;
    prendido: () => boolean;
    /** Que el panel ya traiga en qué va, antes de contestarle a la página. */
    refrescar: (trabajo: string, como: { seContesto: boolean }) => Promise<unknown>;
    paciencia?: number;
  };

export function crearResponder(piezas: Piezas): Contesta {
  /** Con un internet que no contesta, la página no espera: ella ya marca lo contestado, y lo demás llega después. */
  const verQuedo = (trabajo: string) =>
    aLoMas(piezas.paciencia ?? PACIENCIA, piezas.refrescar(trabajo, { seContesto: true }));

  async function pedir(trabajo: string, args: readonly string[], entrada?: object) {
    if (!piezas.prendido()) return { error: APAGADO };
    const firma = await piezas.quienFirma();
    if ('error' in firma) return { error: firma.error };
    const { salida } = await piezas.programaConCarpetas('del_equipo.py', [...args, '--json'], {
      cwd: trabajo,
      persona: firma.presentacion,
      limite: LIMITE,
      ...(entrada && { entrada: JSON.stringify({ ...entrada, nube_callada: firma.callada }) }),
    });
    const dicho = ultimoJson(salida);
    if (esRegistro(dicho)) return dicho;
    return { error: porQueNo(salida, NO_SE_GUARDO) };
  }

  return {
    async responderEquipo(d) {
      if (!piezas.conocida(d?.trabajo)) return { error: SIN_AUDITORIA };
      const {
        trabajo,
        confirmado,
        sinAbrir,
        sinFuentes,
        compu,
        clase,
        id,
        eleccion,
        texto,
        quien,
        vio,
      } = d;
      const aprueba = clase === 'papel' && eleccion === 'aprobar';
      if (aprueba) await piezas.anotarTiempo(trabajo).catch(() => {});
      const dicho = await pedir(trabajo, ['responder', '--desde', '-'], {
        compu,
        clase,
        id,
        eleccion,
        texto,
        quien,
        vio,
        ...(aprueba && {
          confirmado: confirmado === true,
          sin_fuentes: sinFuentes === true,
          sin_abrir: sinAbrir !== false,
          normal: join(piezas.datos, 'revision_normal.json'),
        }),
      });
      if (dicho.confirmar === true) return dicho as unknown as Contestado;
      if (dicho.ok !== true) {
        const otraVersion = dicho.otra_version === true;
        // La hoja que se abra otra vez ya trae la versión nueva.
        if (otraVersion) await verQuedo(trabajo);
        const error = typeof dicho.error === 'string' ? dicho.error : NO_SE_GUARDO;
        return { error, ...(otraVersion && { otraVersion }) };
      }
      piezas.anotar(
        clase === 'papel'
          ? `entre compus: se pidió «${eleccion}» de un papel de otra compu`
          : `entre compus: se contestó ${id} de otra compu (${eleccion})`,
      );
      const quedo = verQuedo(trabajo);
      // Sin la nube tarda, y ya se sabe.
      if (!(dicho.respuesta as Respondida).sin_nube) await quedo;
      return dicho as unknown as Contestado;
    },

    async escogerPapel(d) {
      if (!piezas.conocida(d?.trabajo)) return { error: SIN_AUDITORIA };
      const { trabajo, a, quien = '' } = d;
      const cual = [`--rubro=${d.rubro}`, `--papel=${d.papel}`, `--quien=${quien}`];
      const dicho = await pedir(trabajo, ['escoger', ...cual, ...(a ? ['--a', a] : [])]);
      if (dicho.ok !== true)
        return { error: typeof dicho.error === 'string' ? dicho.error : NO_SE_GUARDO };
      piezas.anotar('entre compus: se escogió uno de dos papeles iguales');
      await verQuedo(trabajo);
      return { ok: true };
    },

    async pasarPregunta(d) {
      if (!piezas.conocida(d?.trabajo)) return { error: SIN_AUDITORIA };
      const { trabajo, a, quien = '' } = d;
      const id = String(d.id).toUpperCase();
      const aQuien = a ? ['--a', a, `--quien=${quien}`] : ['--quitar'];
      const dicho = await pedir(trabajo, ['pasar', '--id', id, ...aQuien]);
      if (dicho.ok !== true)
        return { error: typeof dicho.error === 'string' ? dicho.error : NO_SE_GUARDO };
      piezas.anotar(
        a
          ? `entre compus: ${id} se le pasó a otra persona`
          : `entre compus: ${id} ya no se le pasa a nadie`,
      );
      await verQuedo(trabajo);
      return dicho as never;
    },
  };
}
