// Mantiene a Claude Code en una versión con que Varemo trabaja: la revisa al abrir, cada 6 horas y una vez
// cada noche, y le dice a la persona sólo lo que no se arregló solo.
import { join } from 'node:path';
import * as programa from '../../../../asistente/sesiones/principal/programa/claude.ts';
import {
  ordenDeLaCuenta,
  porLaCuenta,
} from '../../../../asistente/sesiones/principal/programa/terminal.ts';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../../../cimientos/nucleo/principal/archivos.ts';
import type { Base } from '../../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../../cimientos/nucleo/principal/cuaderno.ts';
import { avisar } from '../../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../../cimientos/puente/comun/tabla.ts';
import { claudeCode as tabla } from '../../comun/puente.ts';
import { frenarActualizacion, type Revisada, rangoDe, revisar } from '../../comun/version/rango.ts';
import {
  type ClaudeCodeCard,
  type ComoEsta,
  type QueHacer,
  tarjeta,
  toca,
  type Vistas,
} from '../../comun/version/tarjeta.ts';
import { abrirEnLaTerminal } from './abrir.ts';
import { comoEnSuTerminal } from './como_terminal.ts';
import { instalacionDe, nocheDeLaFila } from './cuando.ts';
import { type Pasos, revisarYPonerAlDia, volverALaProbada, yaQuedo } from './poner_al_dia.ts';

const CADA_VISTAZO = 15_000;
const SE_RINDE = 10 * 60_000;

export type Motivo = 'abrir' | 'cada_6_horas' | 'noche';

interface Recuerdo {
  vistos?: Vistas;
  /** La última vez que se supo, había una versión más nueva que falla. */
  frenado?: boolean;
}

const formaDe = (leido: unknown): Recuerdo => {
  if (!esRegistro(leido)) return {};
  const { vistos, ...resto } = leido;
  return { ...resto, ...(esRegistro(vistos) && { vistos: vistos as Vistas }) };
};

interface Piezas
  extends Pick<
    Base,
    'anotar' | 'datos' | 'entorno' | 'escritorio' | 'estado' | 'foto' | 'linux' | 'sistema'
  > {
  /** Lo último que la nube dijo de las versiones. */
  versionNube: () => unknown;
  ahora?: () => number;
  cadaVistazo?: number;
}

export function crearVersionDeClaude(piezas: Piezas) {
  const { datos, entorno, escritorio, estado, foto, linux } = piezas;
  const { ahora = Date.now, cadaVistazo = CADA_VISTAZO } = piezas;
  const archivo = join(datos, 'claude_code.json');
  const cuaderno = crearCuaderno(archivo, formaDe);
  // Antes de la primera sesión: sin saberlo, subiría sola a la que falla.
  estado.claudeFrenado = formaDe(leerJsonYa(archivo)).frenado === true;

  let version: string | null = null;
  let visible: ClaudeCodeCard | null = null;
  let revisando: Promise<Revisada | null> | null = null;
  let noche: string | null = null;
  let vistazo: NodeJS.Timeout | undefined;

  const rango = () => rangoDe(piezas.versionNube());

  const comoEsta = async (): Promise<ComoEsta> => ({
    windows: linux.activo(),
    distro: linux.DISTRO,
    instalacion: await programa.instalacion(piezas, instalacionDe),
  });

  /** `motivo` acaba cada renglón de la bitácora. */
  function pasosDe(motivo?: string): Pasos {
    const anotar = (texto: string) => piezas.anotar(motivo ? `${texto} (${motivo})` : texto);
    return {
      anotar,
      leer: () => programa.version(piezas, entorno()),
      ponerAlDia: () => programa.ponerAlDia(piezas, entorno()),
      instalar: numero => programa.instalarVersion(piezas, entorno(), numero),
      async porLaCuenta(que, numero) {
        const orden = ordenDeLaCuenta(piezas, comoEnSuTerminal, que, numero);
        // Lo que escribe puede traer la dirección de un proxy: sólo se anota cómo acabó.
        const { codigo, tarde, shell } = await porLaCuenta(orden);
        const conQue = linux.activo() ? 'bash de Linux, escondido' : (shell ?? 'sin shell');
        piezas.anotar(
          `claude code: ${que === 'volver' ? `la probada (${numero})` : 'update'} por detrás, como en la Terminal (${conQue}): ${tarde ? 'se cortó al pasar su tope' : `salió con ${codigo}`} (${motivo ?? 'volver'})`,
        );
      },
    };
  }

  /** Sin saber la versión o cuáles fallan, sigue valiendo lo de antes. */
  async function recordarFreno(frenar: boolean, r: Revisada): Promise<void> {
    if (r.estado === 'sin_claude' || r.estado === 'sin_rango') return;
    estado.claudeFrenado = frenar;
    await cuaderno
      .cambiar(antes => (antes.frenado === frenar ? antes : { ...antes, frenado: frenar }))
      .catch(() => {});
  }

  function mostrar(nueva: ClaudeCodeCard): ClaudeCodeCard {
    visible = nueva;
    avisar(estado, tabla.alClaudeCode, nueva);
    return nueva;
  }

  async function revisarUna(motivo: Motivo): Promise<Revisada> {
    const hecho = await revisarYPonerAlDia(pasosDe(motivo), rango(), await comoEsta());
    version = hecho.r.version;
    await recordarFreno(hecho.frenar, hecho.r);
    const { vistos = {} } = await cuaderno.leer().catch((): Recuerdo => ({}));
    if (hecho.aviso && toca(hecho.aviso.clave, vistos, ahora())) mostrar(hecho.aviso);
    // Se arregló por su lado: lo que pedía ya no hace falta.
    else if (hecho.r.estado === 'bien' && /^(?:rojo|amarillo)$/.test(visible?.tono ?? '')) {
      visible = null;
      avisar(estado, tabla.alClaudeCode, null);
    }
    return hecho.r;
  }

  /** Una a la vez: quien llega a la mitad espera la misma. */
  function revisarClaudeCode(motivo: Motivo): Promise<Revisada | null> {
    if (foto) return Promise.resolve(null);
    revisando ??= revisarUna(motivo)
      .catch(() => null)
      .finally(() => {
        revisando = null;
      });
    return revisando;
  }

  async function cerrar({ clave }: ClaudeCodeCard, luego: boolean): Promise<null> {
    const cuando = new Date(ahora()).toISOString();
    visible = null;
    await cuaderno
      .cambiar(antes => ({
        ...antes,
        vistos: { ...antes.vistos, [clave]: { cuando, ...(luego && { luego: cuando }) } },
      }))
      .catch(() => {});
    return null;
  }

  async function volver(suya: ClaudeCodeCard): Promise<ClaudeCodeCard | null> {
    const suRango = rango();
    // La última vez que se le preguntó pudo no contestar.
    version ??= revisar(
      await pasosDe()
        .leer()
        .catch(() => null),
      suRango,
    ).version;
    if (version === null) return suya;
    const antes = revisar(version, suRango);
    visible = null;
    if (antes.estado !== 'mala' || !antes.probada) return null;
    const como = await comoEsta();
    mostrar(tarjeta('volviendo', antes, como));
    piezas.anotar('claude code: vuelve a la probada');
    const hecho = await volverALaProbada(pasosDe(), version, suRango, como);
    visible = hecho?.aviso ?? null;
    if (!hecho) return null;
    version = hecho.r.version ?? version;
    await recordarFreno(hecho.frenar, revisar(version, suRango));
    return visible;
  }

  /** Mira, cada rato, si la ventana que se abrió ya lo dejó como debe. */
  function vigilar(que: QueHacer, antes: ClaudeCodeCard, como: ComoEsta, desde: number): void {
    clearTimeout(vistazo);
    const este = setTimeout(async () => {
      const suRango = rango();
      const leida = await programa.version(piezas, entorno()).catch(() => null);
      // Se abrió otra ventana mientras se leía.
      if (vistazo !== este) return;
      const r = revisar(leida, suRango);
      if (yaQuedo(que, r)) {
        version = r.version;
        await recordarFreno(frenarActualizacion(version, suRango), r);
        piezas.anotar(`claude code: quedó la ${version} (en la ventana que abrió Varemo)`);
        // La más nueva puede ser una que falla.
        const alDia = r.estado === 'mala' ? 'mala' : 'al_dia';
        mostrar(tarjeta(que === 'volver' ? 'volvio' : alDia, r, como));
      } else if (ahora() - desde > SE_RINDE) mostrar(antes);
      else vigilar(que, antes, como, desde);
    }, cadaVistazo);
    vistazo = este;
    este.unref();
  }

  async function enLaTerminal(antes: ClaudeCodeCard): Promise<ClaudeCodeCard> {
    const { que } = antes;
    if (!que) return antes;
    const como = await comoEsta();
    const r = revisar(version, rango());
    const falla = await abrirEnLaTerminal(
      { ...piezas, abrirConSuPrograma: escritorio.abrirConSuPrograma },
      que,
      { ...como, version: r.probada },
    );
    if (falla) return { ...antes, texto: `${antes.texto} ${falla}` };
    piezas.anotar(
      `claude code: se abrió ${como.windows ? 'PowerShell' : 'la Terminal'} para ${que === 'volver' ? 'volver a la probada' : 'ponerlo al día'}`,
    );
    visible = tarjeta('en_terminal', r, como);
    vigilar(que, antes, como, ahora());
    return visible;
  }

  const respuestas: Respuestas<typeof tabla> = {
    claudeCode: () => visible,
    async accionClaudeCode({ accion, clave }) {
      const suya = visible;
      // La página veía otra: ya no hay nada que hacerle.
      if (!suya || suya.clave !== clave) return null;
      if (accion === 'entendido' || accion === 'luego') return cerrar(suya, accion === 'luego');
      if (accion === 'terminal') return enLaTerminal(suya);
      return accion === 'volver' ? volver(suya) : suya;
    },
  };

  return {
    respuestas,
    revisarClaudeCode,
    /** La última versión que se leyó. */
    versionDeClaude: () => version,
    rangoClaude: rango,
    /** Cómo queda esa versión frente a las probadas. */
    probarClaude: (una: string) => revisar(una, rango()),
    /** Una vez cada noche, si nadie está usando la compu. */
    async revisarDeNoche(): Promise<void> {
      const esta = nocheDeLaFila(new Date(ahora()), await escritorio.segundosSinUso());
      if (!esta || esta === noche) return;
      noche = esta;
      await revisarClaudeCode('noche');
    },
  };
}
