import { crearSinGuardar } from '../../../agenda/mientras/principal/sin_guardar.ts';
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { puedeDecidir } from '../../../cimientos/nube/comun/decide.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { entreCompusPrendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { crearNoSeAplico } from '../../../cimientos/nucleo/principal/no_se_aplico.ts';
import { entreVeces, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { deMemoria } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import type { MensajeDeMejora } from '../comun/pedido.ts';
import type { CompuDelEquipo, Espera, PendienteDeOtra } from '../comun/registros.ts';
import { crearAbrirDeEquipo } from './abrir.ts';
import { ejemplo } from './ejemplo.ts';
import { crearNovedades } from './novedades.ts';
import { crearResponder } from './responder.ts';
import { crearVisor } from './visor.ts';
import { crearDecirlo, crearVuelta } from './vuelta.ts';

interface Necesita {
  base: Base;
  auditorias: { juntar(trabajo: string): Promise<void> };
  mejoras: { mensajeYa: MensajeDeMejora };
  mientras: { contar(trabajo: string, frases: readonly string[]): void };
  notas: { abrir: AbrirDeUna };
  nube: Nube;
  panel: ElPanel;
  sellos: Sellos;
  sesiones: Pick<SesionesDeLaApp, 'decirle' | 'encargos'>;
  copiasDelDespacho: { publicarVista(trabajos: string[], forzar: boolean): Promise<unknown> };
  pendientes: {
    cuantoDeOtra(p: PendienteDeOtra, materialidad: CompuDelEquipo['materialidad']): string;
  };
  platicas: { contestarEscritos(): Promise<void> };
  revision: { anotarTiempo(trabajo: string): Promise<unknown> };
}

export function entreCompus(casa: Necesita) {
  const { base, nube, panel, sellos } = casa;
  const prendido = () => entreCompusPrendido(base.sistema);
  const hayNube = async () => (await nube.configNube()) !== null;
  const juntar = (trabajo: string) => void casa.auditorias.juntar(trabajo);
  const visor = crearVisor({
    ...base,
    hayNube,
    prendido,
    juntar,
    cuanto: (p, materialidad) => casa.pendientes.cuantoDeOtra(p, materialidad),
    alCambiar: panel.otraVueltaPronto,
  });
  const { novedades, entendido, mudarLeido } = crearNovedades({
    datos: base.datos,
    prendido: () => !base.foto && prendido(),
    espera: trabajo => visor.de(trabajo)?.espera,
    yo: () => nube.yoEnElDespacho()?.nombre ?? '',
  });
  const decirlo = crearDecirlo({
    ...base,
    decirle: (...dicho) => casa.sesiones.decirle(...dicho),
    encargos: () => casa.sesiones.encargos,
    mensajeDeMejora: suya => casa.mejoras.mensajeYa(suya),
  });
  const esperas = new Map<Trabajo, Espera>();
  const { vuelta, mudarAvisado } = crearVuelta({
    ...base,
    alSaber: (cual, espera) => void esperas.set(cual, espera),
    trabajos: async () => {
      const todas = await base.registro.auditoriasDeLaCompu();
      return todas.filter(({ alta }) => !alta.ejemplo).map(({ trabajo }) => trabajo);
    },
    hayNube,
    prendido,
    persona: sellos.persona,
    // Quien trabaja solo su auditoría no llega aquí: nadie más le deja nada.
    // Con una nube que tarda también se sabe quién es: lo que hoy no se avise ya no vuelve a salir.
    async auxiliarEn() {
      const yo = await nube.esperarYo();
      return Boolean(yo && !yo.sinNube && !yo.titular && !yo.rol && !yo.administra);
    },
    async firmaEn(trabajo, ejercicio = '') {
      const firma = nube.socioQueFirma(await base.registro.leerAlta(trabajo), ejercicio);
      return puedeDecidir(await nube.esperarYo(), firma).puede;
    },
    decirlo,
    intentoGuardar: crearSinGuardar((...que) => casa.mientras.contar(...que)),
    decirNoSeAplico: crearNoSeAplico({ ...base, cual: 'en_equipo' }),
    juntar,
    alCambiar: () => void visor.refrescar(),
    alAcabar(cambiaron) {
      void casa.platicas.contestarEscritos();
      void casa.copiasDelDespacho.publicarVista(cambiaron, true).catch(() => {});
    },
  });

  const abrir = crearAbrirDeEquipo({
    puerta,
    abrir: casa.notas.abrir,
    leerAlta: base.registro.leerAlta,
    equipoDe: visor.de,
    programa: base.programa,
  });

  return {
    novedades,
    entendido,
    /** Lo que se decidió en otra compu y le toca al asistente de ésta. */
    decirlo,
    /** Vuelve a preguntar por lo del equipo de la auditoría abierta. */
    refrescar: () => visor.refrescar(),
    /** Lo último que se supo de las otras compus de esa auditoría. */
    delEquipo: (trabajo: string) => visor.de(trabajo),
    /** Lo que espera en ellas, aunque no esté abierta. */
    esperaDe: (trabajo: Trabajo): Espera | null =>
      visor.de(trabajo)?.espera ?? esperas.get(trabajo) ?? null,
    porRevisar: abrir.porRevisar,
    /** Lo que les falta a los papeles de las demás; cambia sólo si ellos cambian. */
    queEsperan(trabajo: string): string {
      const papeles = (visor.de(trabajo)?.espera?.compus ?? []).flatMap(una => una.papeles ?? []);
      const esperan = papeles.filter(p => p.estado === 'espera' && p.cierra && !p.llego);
      return esperan.length > 0
        ? JSON.stringify(esperan.map(({ rubro, nombre, cierra }) => [rubro, nombre, cierra]))
        : '';
    },
    da: {
      respuestas: {
        ...crearResponder({
          ...base,
          prendido,
          quienFirma: sellos.quienFirma,
          anotarTiempo: trabajo => casa.revision.anotarTiempo(trabajo),
          refrescar: visor.refrescar,
        }),
        ...abrir.respuestas,
      },
      ejemplo,
      claves: { equipo: deMemoria(visor.de) },
      ...(!base.foto && {
        ritmo: {
          // Lo que le contestaron mientras estaba apagada se aplica al abrir.
          alAbrir: [
            [300, () => visor.refrescar()],
            [12 * SEGUNDO, () => vuelta({ forzar: true })],
          ],
          cada: [
            [entreVeces(MINUTO), visor.repasar],
            [entreVeces(MINUTO), () => vuelta()],
          ],
        },
        sigueAuditorias: {
          enVista: (trabajo: string | null) => void visor.refrescar(trabajo),
          cerrada: (trabajo: string, _: boolean, hoy?: string) =>
            hoy && Promise.all([mudarLeido(trabajo, hoy), mudarAvisado(trabajo, hoy)]),
        },
      }),
    } satisfies Da,
  };
}
