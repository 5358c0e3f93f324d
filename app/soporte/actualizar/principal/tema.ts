/*
 * Connects the parts that check for, download, announce and install a new version, and hands the
 * result to the application as answers, timed tasks and exit steps. What the cloud says passes
 * through the revision, which either pins the version for a visit or asks the updater to fetch it;
 * changes in either reach the page through avisarVersion. The restart logic polls every ten
 * seconds and shares the stored update record with the rest. Several callbacks use constants
 * declared further down, so none of them may run before actualizar has reached those declarations.
 * In photo mode, scene data replaces the live state.
 */
import { join } from 'node:path';
import { version as actual } from '../../../../package.json';
import { cambiarReglas } from '../../../calidad/reglas/principal/crear.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { crearActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { type LoQueTrabaja, quienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da, Todos } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { HAY_ALGO_ESCRITO } from '../comun/escrito.ts';
import { ejemploLoNuevo } from '../comun/lonuevo.ts';
import { actualizar as tabla } from '../comun/puente.ts';
import { laMasNueva } from '../comun/revisada.ts';
import { crearAcciones } from './acciones.ts';
import { Actualizador } from './actualizador.ts';
import { cargarActualizador } from './cargar.ts';
import { actualizadorDeFoto, foto as deLaEscena, ejemplo, revisadaDeFoto } from './ejemplo.ts';
import { crearEstadoDeVersion } from './estado.ts';
import { copiaDe } from './instalador/copia.ts';
import { crearNoche } from './noche.ts';
import { crearNovedades } from './novedades.ts';
import { Registro } from './registro.ts';
import { crearReinicio } from './reinicio.ts';
import { crearRevision } from './revision.ts';
import { trabajoParaActualizar } from './trabajo.ts';
import { crearVisitasEnCurso } from './visitas.ts';

interface Necesita {
  base: Base;
  salida: { salirYa(): void };
  todos: Pick<Todos, 'dan'>;
  nube: Nube;
  claude: { loQueTrabaja(): Promise<LoQueTrabaja> };
  fallas: { revisarFallaActualizacion(): Promise<unknown> };
  fila: { escribirCompu(): Promise<void> };
  panel: Pick<ElPanel, 'datosVisor'>;
}

export function actualizar(casa: Necesita) {
  const { base, nube } = casa;
  const { escritorio, estado, foto } = base;
  const ahora = () => new Date();
  const actualizacion = crearActualizacion(base.datos);
  const registro = new Registro(join(base.datos, 'actualizador.log'));

  // Both callbacks use constants declared below, so the constructor must not call them: reading
  // one that early throws a ReferenceError.
  const actualizador = new Actualizador({
    alCambiar() {
      void avisarVersion().catch(() => {});
      if (actualizador.bajada) void novedades.leerNovedades().catch(() => {});
    },
    alAnotar(cambio) {
      actualizacion.guardar({ ...cambio });
      // An error waits a minute before it is looked at, and unref keeps that timer from holding
      // the process open; any other change is looked at immediately.
      if (cambio.error) setTimeout(revisarFalla, MINUTO).unref();
      else revisarFalla();
    },
  });
  const revisarFalla = () => void casa.fallas.revisarFallaActualizacion().catch(() => {});

  // Does nothing until the loader hands over the real function. The exit step calls it through an
  // arrow, so it picks up the later assignment.
  let instalarAlSalir = () => {};
  async function iniciarActualizador(): Promise<void> {
    actualizador.updater = await cargarActualizador({
      ...base,
      actual,
      actualizador,
      registro,
      salir: () => casa.salida.salirYa(),
      reabrirAlAcabar: escritorio.reabrirAlAcabar,
      // Antes que lo demás: quien la abre otra vez enseguida ya abre la nueva.
      alSalir(f) {
        instalarAlSalir = f;
      },
      // With no attempt on record, saltada no longer finds an earlier try for tonight.
      alEsperar: () => void actualizacion.guardar({ intento: null }),
      // noAbrio ignores a version other than the one in the recorded attempt: if that was for
      // 0.0.15, a return from 0.0.14 changes nothing.
      alRegresar: ({ version, porque }) => reinicio.noAbrio(version, porque),
    });
    actualizador.iniciar();
  }

  const revision = crearRevision({
    ...base,
    actual,
    nube,
    actualizacion,
    actualizador,
    ahora,
    visitas: crearVisitasEnCurso({ ...base, puerta }),
    // The revision awaits this, so returning the promise makes a check finish only after
    // avisarVersion has.
    alRevisar() {
      revisarFalla();
      return avisarVersion();
    },
  });
  // In photo mode the revision never asks the cloud and its answer would stay empty, so the scene
  // supplies one.
  const revisada = foto
    ? () => revisadaDeFoto(actual, base.sistema.entorno.VAREMO_FOTO_VERSION)
    : revision.revisada;
  // The scene is read on each call, so the null that dejarPasar puts there shows up at once.
  const versionFijada = foto ? () => deLaEscena.fijada : revision.versionFijada;

  let laDejaPasar = false;
  // Account data decides the permission, and no cloud or an invalid account removes it. In any
  // other case the last value stands.
  nube.alLeerCuenta(({ datos, sinNube, noValida }) => {
    if (datos) laDejaPasar = datos.politicas_puede === true;
    else if (sinNube || noValida) laDejaPasar = false;
  });

  const trabajo = async () =>
    foto
      ? quienTrabaja({})
      : trabajoParaActualizar({
          loQueTrabaja: () => casa.claude.loQueTrabaja(),
          trabajos: () => casa.todos.dan('trabajo'),
          datosVisor: () => casa.panel.datosVisor(),
        });

  const { estadoVersion, avisarVersion } = crearEstadoDeVersion({
    revisada,
    versionFijada,
    actualizacion,
    trabajo,
    ahora,
    actualizador: foto ? actualizadorDeFoto(revisada) : actualizador,
    puedeDejarPasar: () => foto || laDejaPasar,
    // Wrapped in an arrow because reinicio is created further down.
    hasta: () => reinicio.hasta(),
    novedades: foto ? ejemploLoNuevo : () => novedades.novedades(),
    plataforma: base.sistema.plataforma,
    decir: suyo => avisar(estado, tabla.alVersion, suyo),
  });

  const novedades = crearNovedades({
    actual,
    nube,
    actualizacion,
    datos: base.datos,
    revisar: revision.revisarVersion,
    alLlegar: () => avisarVersion({ siempre: false }),
  });

  /** Null si no contesta. */
  const deLaPagina = async <T>(expresion: string): Promise<T | null> => {
    const dicho = estado.ventana?.evaluar<T>(expresion);
    // No window, a rejected evaluation and an empty result all become null. The ?? lets false and
    // '' through, and callers depend on telling those apart from null.
    return (dicho && (await aLoMas(SEGUNDO, dicho).catch(() => null))) ?? null;
  };

  /** Vacía si la página no arrancó. */
  const vistaQueSeVe = () =>
    deLaPagina<string>(`document.querySelector('#app')?.dataset.vista ?? ''`);

  /** Una versión que se queda en blanco no abrió: al acabar así, `abrir.mjs` regresa a la de antes. */
  async function abrio(): Promise<void> {
    const copia = copiaDe(base.sistema.recursos);
    if (!copia) return;
    // Only '' counts as blank. A view name confirms the version, and so does null from a page that
    // gave no answer.
    if ((await vistaQueSeVe()) !== '') return copia.abrioBien(actual);
    // Without a parent process on the channel nobody would act on the exit code, so the
    // application stays open.
    if (!process.connected) return;
    // Set before leaving, so that the exit carries it.
    process.exitCode = 1;
    casa.salida.salirYa();
  }

  const reinicio = crearReinicio({
    actual,
    foto,
    estado,
    actualizador,
    actualizacion,
    revisada,
    versionFijada,
    trabajo,
    avisarVersion,
    ahora,
    anotar: base.anotar,
    revisarFalla,
    segundosSinUso: escritorio.segundosSinUso,
    escribirCompu: () => casa.fila.escribirCompu(),
    vistaQueSeVe,
    // A missing or destroyed window gives false, since no text can be lost there. A live page that
    // does not answer gives null, which holds the restart back just as written text does.
    hayAlgoEscrito: async () =>
      estado.ventana?.destruida === false && deLaPagina<boolean>(HAY_ALGO_ESCRITO),
  });

  async function dejarPasar(version: string): Promise<true | { error: string }> {
    if (foto) {
      deLaEscena.fijada = null;
      await avisarVersion();
      return true;
    }
    const hecho = await cambiarReglas(
      await nube.configNube(),
      { pasa: version },
      nube.mandarEscrito,
    );
    // A refusal goes back to the caller before any local rule is touched.
    if ('error' in hecho) return hecho;
    // Ponerlas en las auditorías puede tardar; en esta compu ya valen.
    void nube.guardarReglas({ ...hecho.datos, pasa: hecho.datos.pasa ?? version });
    // The rule change was already accepted, so a failed check is ignored and the answer is still
    // true.
    await revision.revisarVersion().catch(() => {});
    return true;
  }

  const noche = crearNoche({ ...nube, actualizacion, ahora });
  nube.alLeerCuenta(noche.anotarNoche);
  // Decides again with the last cloud answer, without asking for a new one.
  nube.alCambiarReglas(() => void revision.decidirOtraVez().catch(() => {}));
  nube.alVolverLaConexion(revision.revisarVersion, 3 * SEGUNDO);

  return {
    versionNube: revision.versionNube,
    revisarVersion: revision.revisarVersion,
    /** Lo que corre en esta compu, contra lo último que dijo la nube. */
    revisada,
    laMasNueva: () => laMasNueva(revisada()),
    versionFijada,
    actualizador,
    registro,
    filaRetenida: reinicio.filaRetenida,
    da: {
      respuestas: {
        version: () => estadoVersion(),
        accionVersion: crearAcciones({
          estadoVersion,
          avisarVersion,
          actualizador,
          actualizacion,
          reinicio,
          trabajo,
          dejarPasar,
          ahora,
          abrir: foto ? async () => false : escritorio.abrirConSuPrograma,
        }),
        reanudar: reinicio.reanudar,
        guardarNoche: noche.guardarNoche,
        ...novedades.respuestas,
      },
      ejemplo,
      limpiezas: [iniciarActualizador],
      ritmo: {
        alAbrir: [[0, abrio]],
        // Al abrir la revisa quien cuida la versión de Claude Code, que la necesita.
        cada: [
          [HORA, revision.revisarVersion],
          [MINUTO, revision.revisarVisitas],
          [10 * SEGUNDO, reinicio.vigilarActualizacion],
        ],
      },
      alSalir: [reinicio.anotarAlSalir, () => instalarAlSalir()],
    } satisfies Da,
  };
}
