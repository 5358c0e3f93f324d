import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { cuantasPersonas } from '../../../cimientos/nube/principal/cuenta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { AvisoDeLigas, SinSocio } from '../../../cimientos/nucleo/comun/alta.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { foto as deLaLista } from '../../../cimientos/nucleo/principal/ejemplo.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da, Todos } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import type { Copias } from '../../copias/principal/crear.ts';
import { crearAlta } from './alta.ts';
import { crearAuditorias } from './auditorias.ts';
import { crearDeAntes } from './de_antes.ts';
import { crearDespacho } from './despacho.ts';
import { ejemplo, foto } from './ejemplo.ts';
import { ejemplo as laLista } from './ejemplo_lista.ts';
import { crearEquipo } from './equipo.ts';
import { crearFirma } from './firma.ts';
import { carpetasPerdidas, crearFuera } from './fuera.ts';
import { revisarMudanza } from './mudanza.ts';
import { crearPorCrear } from './notas_por_crear.ts';
import { crearQuitarAno } from './quitar_ano.ts';
import { crearRenombrar } from './renombrar.ts';

interface Necesita {
  base: Base;
  todos: Todos;
  nube: Nube;
  panel: ElPanel;
  compu: { revisarPausaAntivirus(): Promise<unknown> };
  fechas: { yaSeLee(): Promise<void> };
  copias: Pick<Copias, 'alGuardarAlta' | 'comoVa'>;
  ligas: { avisoDelAlta(equipo: string): Promise<AvisoDeLigas | null> };
  sellos: Pick<Sellos, 'legajos' | 'persona' | 'recibir'>;
  sesiones: Pick<SesionesDeLaApp, 'trabaja' | 'ponerAlDia' | 'abrioOtroAno'>;
  copiasDelDespacho: {
    publicarVista(trabajos: string[], forzar: boolean): Promise<unknown>;
    sinFirma(): Promise<SinSocio['otras']>;
  };
  entreCompus: { refrescar(): Promise<unknown> };
  accesos: { alAnunciar(): Promise<void> };
  tiempo: { mandarTiempo(trabajo: string): Promise<unknown> };
}

export function auditorias(casa: Necesita) {
  const { base, nube, panel, todos } = casa;
  const trabaja = (trabajo: string) => casa.sesiones.trabaja(trabajo);

  const lista = crearAuditorias({
    ...base,
    legajos: trabajo => casa.sellos.legajos(trabajo),
    siguen: () => todos.dan('sigueAuditorias'),
    trabaja,
    mudanza: revisarMudanza,
    laLlevanAparte: trabajo => despacho.laLlevanAparte(trabajo),
  });
  const { listaAuditorias, agregarAuditoria } = lista;
  const deAntes = crearDeAntes(panel);

  const despacho = crearDespacho({
    ...base,
    configNube: nube.configNube,
    auditorias: listaAuditorias,
    seLeyo: base.registro.seLee,
    // Lo que espera a que la nube sepa de una auditoría.
    alAnunciar: () => casa.accesos.alAnunciar(),
  });
  const alAbrirOtroAno: SesionesDeLaApp['abrioOtroAno'] = (...cual) =>
    casa.sesiones.abrioOtroAno(...cual);
  /** Lo saben la lista, la nube, que por eso se la deja ver, y quien mira su copia. */
  function decirDeQuienEs(trabajo: string): void {
    base.avisarAuditorias();
    void aparte(() => despacho.anunciarAuditorias({ siempre: true }), base.anotar);
    void aparte(() => casa.copiasDelDespacho.publicarVista([trabajo], true), base.anotar);
  }
  const equipo = crearEquipo({
    ...base,
    ...nube,
    decirDeQuienEs,
    persona: () => casa.sellos.persona(),
    trabaja,
    refrescar: () => void casa.entreCompus.refrescar(),
    alAbrirOtroAno,
  });

  const deOneDrive = base.foto
    ? {}
    : {
        personas: async () => cuantasPersonas(await nube.configNube()),
        deQuienSon: base.onedrive.deQuienSon,
      };
  const alta = crearAlta({
    ...base,
    async auditorias() {
      const lista = await listaAuditorias();
      return { ...lista, auditorias: [...lista.auditorias, ...deLaLista.otras] };
    },
    agregarAuditoria,
    ponerAlDia: () => casa.sesiones.ponerAlDia(),
    alGuardar(...guardada) {
      // Para compartir su carpeta, el antivirus pudo quedarse en pausa.
      void casa.compu.revisarPausaAntivirus().catch(() => {});
      return Promise.all([
        casa.copias.alGuardarAlta(...guardada),
        // Antes de que su asistente trabaje: desde aquí sólo cuenta lo que lleve el sello de alguien.
        casa.sellos.recibir(guardada[0], true),
      ]);
    },
    alAbrirOtroAno,
    ...deOneDrive,
    ligas: (carpeta: string) => casa.ligas.avisoDelAlta(carpeta),
    ...(base.foto
      ? {
          delDespacho: async () => foto.delDespacho,
          buscarNota: async () => foto.nota,
          loQueLleva: async () => foto.lleva,
          async ponerAlDia() {
            await foto.guardando;
            await casa.sesiones.ponerAlDia();
          },
        }
      : {
          delDespacho: () => despacho.delDespacho(),
          buscarNota: equipo.buscarNota,
          loQueLleva: equipo.loQueLleva,
          alAgregar: trabajo =>
            Promise.all([despacho.anunciarAuditorias(), equipo.juntar(trabajo)]),
        }),
  });

  const crearAnotadas = crearPorCrear(base);
  const { anunciarAuditorias, delDespacho, delDespachoSabidas, seSupoDelDespacho } = despacho;
  return {
    ...lista,
    anunciarAuditorias,
    delDespacho,
    delDespachoSabidas,
    seSupoDelDespacho,
    juntar: equipo.juntar,
    /** Las carpetas de la auditoría ya no están donde estaban. */
    seMudo: async (trabajo: string, suya: Alta | null) =>
      (await revisarMudanza(trabajo, suya)) !== null,
    da: {
      respuestas: {
        ...lista.respuestas,
        ...despacho.respuestas,
        ...equipo.respuestas,
        ...alta.respuestas,
        ...deAntes.respuestas,
        ...crearQuitarAno({ ...base, ...lista, ...despacho, trabaja }),
        ...crearRenombrar({
          ...base,
          ...despacho,
          ...equipo,
          configNube: nube.configNube,
          quien: nube.yoEnElDespacho,
          mandarTiempo: trabajo => casa.tiempo.mandarTiempo(trabajo),
          trabaja,
        }),
        ...crearFirma({
          ...base,
          ...nube,
          quien: nube.esperarYo,
          cuenta: nube.cuentaParaElReparto,
          persona: casa.sellos.persona,
          decirDeQuienEs,
          yaSeLee: () => casa.fechas.yaSeLee(),
          auditorias: listaAuditorias,
          juntar: equipo.juntar,
          enOtrasCompus: () => casa.copiasDelDespacho.sinFirma(),
        }),
      },
      ejemplo: { ...ejemplo, ...laLista(lista.respuestas) },
      claves: {
        fuera: crearFuera(deOneDrive)(panel.fuentes.alta),
        perdidas: carpetasPerdidas(
          panel.fuentes.alta,
          async trabajo => (await casa.copias.comoVa(trabajo))?.estado,
        ),
        deAntes: deAntes.copiaDeAntes(panel.fuentes.alta),
      },
      ritmo: {
        alAbrir: [[45 * SEGUNDO, anunciarAuditorias]],
        cada: [
          // Con una carpeta recién creada, lo que esperaba por ella se comparte de una vez.
          [MINUTO, async () => (await crearAnotadas()) > 0 && equipo.alDia()],
          [3 * MINUTO, equipo.alDia],
          [MINUTO, despacho.anunciarLoQueFalto],
          [6 * HORA, anunciarAuditorias],
        ],
      },
      // Lo que no había cabido en el disco.
      alSalir: [base.registro.guardado],
      sigueAuditorias: base.foto ? {} : despacho.sigue,
      ...(!base.foto && {
        siguePanel(visor, cambios) {
          // Su renglón en la lista dice también si su legajo ya se cerró, aquí o en otra compu.
          if (cambios.has('fechas')) base.avisarAuditorias();
          equipo.siguePanel(visor, cambios);
        },
      }),
    } satisfies Da,
  };
}
