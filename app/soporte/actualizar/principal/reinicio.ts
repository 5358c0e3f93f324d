// Reiniciar para instalar la versión que ya bajó: al terminar lo que corre, si la persona lo pidió, o de noche
// si nadie usa la compu. Nunca corta a nadie, ni a media visita de una auditoría que fija la versión.
import type { RegistroDeActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { QuienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import type { Anotar } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { ventanaNoche } from '../../../despacho/cuenta/comun/noche.ts';
import type { Fijada } from '../comun/fijada.ts';
import { deMadrugada, nocheDe } from '../comun/noche.ts';
import { NO_ABRE, type Reanudar, type Revisada } from '../comun/registros.ts';
import { CUENTA, decidirReinicio, type MotivoDeReinicio } from '../comun/reinicio.ts';
import { deLaQueSeHabla } from '../comun/revisada.ts';
import { comparar } from '../comun/versiones.ts';
import type { Actualizador } from './actualizador.ts';
import { errorQueCuenta, LARGO, mensajeDelError, SIN_CODIGO } from './errores.ts';
import type { EstadoDeVersion } from './estado.ts';

export type Motivo = MotivoDeReinicio | 'ahora';

/** Una cuenta que acaba después de esto se quedó dormida con la compu. */
const DORMIDA = 5 * SEGUNDO;

/** Lo que se escribe se manda en un rato; lo que lleva más se quedó ahí, y la fila no lo espera. */
const SE_MANDA = 10 * MINUTO;

/** Después de esto, abrir ya no es seguir donde se iba. */
const REANUDA = 30 * 60_000;

export interface PiezasDelReinicio {
  /** La versión que corre. */
  actual: string;
  foto: boolean;
  estado: Pick<Estado, 'saliendo' | 'motivoSalida'>;
  actualizador: Pick<
    Actualizador,
    'sola' | 'lista' | 'version' | 'reabrir' | 'instalaAlSalir' | 'updater'
  >;
  actualizacion: RegistroDeActualizacion;
  revisada: () => Revisada;
  versionFijada: () => Fijada | null;
  trabajo: () => Promise<QuienTrabaja>;
  segundosSinUso: () => Promise<number>;
  /** En la pantalla hay un texto que la persona no ha mandado: reiniciar lo perdería. Null si no contesta: puede haberlo. */
  hayAlgoEscrito: () => Promise<boolean | null>;
  /** Le dice a la fila si puede arrancar papeles. */
  escribirCompu: () => Promise<void>;
  avisarVersion: EstadoDeVersion['avisarVersion'];
  /** La pantalla que la persona ve. */
  vistaQueSeVe: () => Promise<string | null>;
  /** Cuenta una versión que no se instaló; null si nadie las cuenta. */
  revisarFalla: () => void;
  anotar: Anotar;
  ahora: () => Date;
}

export function crearReinicio(piezas: PiezasDelReinicio) {
  const { actual, estado, actualizador, actualizacion, avisarVersion, ahora } = piezas;
  let cuenta: { motivo: MotivoDeReinicio; hasta: number; reloj: NodeJS.Timeout } | null = null;
  let retenida = false;
  /** Desde cuándo sólo la detiene un texto sin mandar. */
  let escribeDesde: number | null = null;
  let nocheSaltada: string | null = null;
  /** La salida que sigue ya dejó dicho qué versión instala. */
  let intentoAnotado = false;
  let reiniciando: Promise<boolean> | null = null;

  const ventana = () => {
    const { noche } = actualizacion.leer();
    return ventanaNoche(esRegistro(noche) ? noche.desde : null);
  };
  const estaNoche = () => nocheDe(ahora(), ventana());
  const laVersion = () => actualizador.version ?? deLaQueSeHabla(piezas.revisada());

  /** Hay una más nueva ya bajada, y nada la detiene. */
  const estaLista = () =>
    piezas.versionFijada() === null &&
    actualizador.sola &&
    actualizador.lista &&
    (actualizador.version === null || comparar(actualizador.version, actual) === 1);

  /** También si ya se intentó y al abrir seguía la de antes: si no, se reiniciaría toda la noche. */
  function saltada(): boolean {
    if (nocheSaltada === estaNoche()) return true;
    const { intento } = actualizacion.leer();
    if (!esRegistro(intento) || intento.por !== 'noche' || intento.a !== laVersion()) return false;
    const cuando = new Date(String(intento.cuando));
    return !Number.isNaN(cuando.getTime()) && nocheDe(cuando, ventana()) === estaNoche();
  }

  function quitarCuenta(): void {
    clearTimeout(cuenta?.reloj);
    cuenta = null;
  }

  function empezarCuenta(motivo: MotivoDeReinicio): Promise<void> {
    quitarCuenta();
    const ms = CUENTA * SEGUNDO;
    const hasta = ahora().getTime() + ms;
    const reloj = setTimeout(() => {
      // Quien la despierta ya la está usando: se decide otra vez.
      const sigue = ahora().getTime() - hasta < DORMIDA;
      void (sigue ? reiniciarParaActualizar(motivo) : cancelarCuenta()).catch(() => {});
    }, ms);
    cuenta = { motivo, hasta, reloj };
    return avisarVersion();
  }

  function cancelarCuenta(): Promise<void> {
    quitarCuenta();
    return avisarVersion();
  }

  async function vigilarActualizacion(): Promise<void> {
    if (piezas.foto || estado.saliendo) return;
    const antes = estaLista();
    const [trabajo, inactiva, escrito] = antes
      ? await Promise.all([piezas.trabajo(), piezas.segundosSinUso(), piezas.hayAlgoEscrito()])
      : [null, 0, false];
    // De aquí en adelante no se espera nada: lo que la persona pidió mientras tanto ya cuenta.
    if (estado.saliendo) return;
    const lista = trabajo !== null && estaLista();
    const { alTerminar } = actualizacion.leer();
    const laPidio = esRegistro(alTerminar) && alTerminar.version === laVersion();
    if (!lista || escrito === false) escribeDesde = null;
    else if (!trabajo.ocupado) escribeDesde ??= ahora().getTime();
    const seQuedo = escribeDesde !== null && ahora().getTime() - escribeDesde >= SE_MANDA;
    const decidido = decidirReinicio({
      lista: lista && escrito === false,
      inactiva,
      saltada: saltada(),
      contando: cuenta !== null,
      alTerminar: laPidio,
      madrugada: deMadrugada(ahora(), ventana()),
      ocupado: trabajo?.ocupado === true,
    });
    const { accion, motivo } = decidido;
    // Quien la pidió al terminar sigue escribiendo: si otro papel empezara mientras, nunca acabaría de terminar.
    const retener = decidido.retener || (lista && laPidio && !seQuedo);
    if (retener !== retenida) {
      retenida = retener;
      // Si no se pudo, la siguiente vuelta de la fila escribe lo mismo.
      void piezas.escribirCompu().catch(() => {});
    }
    if (accion === 'parar') return cancelarCuenta();
    if (accion === 'contar') return empezarCuenta(motivo);
    if (lista) await avisarVersion({ siempre: false, trabajo });
  }

  /** La aplicación sigue abierta, como estaba. */
  function noSePudo(error?: unknown): void {
    estado.saliendo = false;
    estado.motivoSalida = null;
    intentoAnotado = false;
    const dicho =
      error === undefined
        ? { codigo: null, mensaje: null }
        : (errorQueCuenta(error) ?? {
            codigo: SIN_CODIGO,
            mensaje: mensajeDelError(error).slice(0, LARGO),
          });
    const { intento } = actualizacion.leer();
    actualizacion.guardar({
      reanudar: null,
      intento: { ...(esRegistro(intento) ? intento : {}), no_se_pudo: true, ...dicho },
    });
    void avisarVersion().catch(() => {});
    piezas.revisarFalla();
  }

  /** Contesta si la aplicación ya se va a cerrar. Que no se pudo se puede saber en el momento o después. */
  function instalar(): boolean {
    const { updater } = actualizador;
    updater?.once('error', noSePudo);
    try {
      if (actualizador.reabrir()) return estado.saliendo;
    } catch {
      // Igual que si hubiera dicho que no.
    }
    updater?.off('error', noSePudo);
    noSePudo();
    return false;
  }

  async function reiniciar(motivo: Motivo): Promise<boolean> {
    // La cuenta sigue puesta mientras se pregunta: «Esperar» todavía la quita.
    clearTimeout(cuenta?.reloj);
    const suya = cuenta;
    const vista = await piezas.vistaQueSeVe().catch(() => null);
    // Lo último que se pregunta: algo pudo empezar a trabajar, o a escribirse, desde que se decidió.
    const [{ ocupado }, escrito] = await Promise.all([
      piezas.trabajo(),
      motivo !== 'ahora' && piezas.hayAlgoEscrito(),
    ]);
    const sigue = motivo === 'ahora' || cuenta === suya;
    quitarCuenta();
    const sePuede =
      sigue &&
      actualizador.lista &&
      piezas.versionFijada() === null &&
      !ocupado &&
      escrito === false;
    if (piezas.foto || estado.saliendo || !sePuede) {
      await avisarVersion();
      return false;
    }
    if (motivo === 'noche') nocheSaltada = estaNoche();
    const [a, cuando] = [laVersion(), ahora().toISOString()];
    const { intento: deAntes = null } = actualizacion.leer();
    actualizacion.guardar({
      reanudar: { vista, motivo, desde: actual, t: cuando },
      alTerminar: null,
      intento: { de: actual, a, cuando, por: motivo },
    });
    // Con el disco lleno tampoco se instala, y al abrir no se sabría que ya se intentó: se reiniciaría sin fin.
    if (motivo !== 'ahora' && !actualizacion.asentado()) {
      actualizacion.guardar({ reanudar: null, intento: deAntes });
      await avisarVersion();
      return false;
    }
    piezas.anotar(`actualizar: se reinicia para instalar la ${a} (${motivo})`);
    intentoAnotado = true;
    estado.saliendo = true;
    estado.motivoSalida = 'actualizacion';
    return instalar();
  }

  function reiniciarParaActualizar(motivo: Motivo): Promise<boolean> {
    reiniciando ??= reiniciar(motivo).finally(() => {
      reiniciando = null;
    });
    return reiniciando;
  }

  return {
    vigilarActualizacion,
    reiniciarParaActualizar,
    /** La fila no arranca papeles: lo que espera en ella sigue al volver a abrir. */
    filaRetenida: () => retenida,
    /** Cuándo acaba la cuenta regresiva, en milisegundos. */
    hasta: () => cuenta?.hasta ?? null,

    /** La persona dijo que espere: si era de noche, esta noche ya no se intenta. */
    esperar(): void {
      if (cuenta?.motivo === 'noche') nocheSaltada = estaNoche();
      quitarCuenta();
    },

    /** Dónde iba la persona cuando se reinició; se contesta una vez. */
    reanudar(): Reanudar | null {
      const { reanudar } = actualizacion.leer();
      if (!esRegistro(reanudar)) return null;
      actualizacion.guardar({ reanudar: null });
      const { vista, motivo, t } = reanudar as Partial<Record<string, string>>;
      const hace = ahora().getTime() - Date.parse(String(t));
      if (!(hace < REANUDA)) return null;
      return { vista: vista ?? null, motivo: (motivo as Reanudar['motivo']) ?? null };
    },

    /** Salir instala lo que ya bajó: al abrir se sabrá si llegó. */
    anotarAlSalir(): void {
      if (piezas.foto || intentoAnotado || !actualizador.instalaAlSalir()) return;
      const cuando = ahora().toISOString();
      actualizacion.guardar({ intento: { de: actual, a: laVersion(), cuando, por: 'al_salir' } });
    },

    /** Se instaló esa versión y no llegó a abrir su ventana: se regresó a ésta. */
    noAbrio(a: string, mensaje: string): void {
      const { intento } = actualizacion.leer();
      if (!esRegistro(intento) || intento.a !== a) return;
      const dicho = { no_se_pudo: true, codigo: NO_ABRE, mensaje };
      actualizacion.guardar({ intento: { ...intento, ...dicho } });
    },
  };
}

export type Reinicio = ReturnType<typeof crearReinicio>;
