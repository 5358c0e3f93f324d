// Lo que la página sabe de las versiones: se arma de nuevo cada vez que lo pide o que algo cambió.
import type { RegistroDeActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { QuienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import { avisoCorto, paraVer } from '../comun/aviso.ts';
import { novedadesDe } from '../comun/cambios.ts';
import { CORTO_FIJADA, type Fijada, letreroFijada, textoFijada } from '../comun/fijada.ts';
import { letrero, mostrarLetrero } from '../comun/letrero.ts';
import type { Letrero, Revisada, VersionState } from '../comun/registros.ts';
import { deLaQueSeHabla } from '../comun/revisada.ts';
import type { Actualizador } from './actualizador.ts';

interface Piezas {
  revisada: () => Revisada;
  versionFijada: () => Fijada | null;
  /** A la persona le toca dejar pasar una versión detenida. */
  puedeDejarPasar: () => boolean;
  actualizador: Pick<Actualizador, 'sola' | 'atorada' | 'lista' | 'version'>;
  actualizacion: Pick<RegistroDeActualizacion, 'leer'>;
  trabajo: () => Promise<QuienTrabaja>;
  /** Cuándo acaba la cuenta regresiva, si corre una. */
  hasta: () => number | null;
  /** Lo último que la nube dijo de lo nuevo. */
  novedades: () => unknown;
  plataforma: NodeJS.Platform;
  decir: (estado: VersionState) => void;
  ahora: () => Date;
}

export type EstadoDeVersion = ReturnType<typeof crearEstadoDeVersion>;

export function crearEstadoDeVersion(piezas: Piezas) {
  const { revisada, versionFijada, actualizador, actualizacion, ahora } = piezas;
  let ultimo = '';

  function conMostrar(suyo: Letrero): Letrero {
    const visto = actualizacion.leer().letrero;
    const mostrar = mostrarLetrero(suyo, esRegistro(visto) ? visto : null, ahora());
    return { ...suyo, mostrar };
  }

  async function estadoVersion(yaReunido?: QuienTrabaja): Promise<VersionState> {
    const trabajo = yaReunido ?? (await piezas.trabajo());
    // De aquí en adelante no se espera nada: todo es del mismo momento.
    const base = revisada();
    const detenida = versionFijada();
    if (detenida && base.estado === 'nueva')
      return {
        ...base,
        aviso: textoFijada(detenida),
        boton: null,
        accion: null,
        corto: CORTO_FIJADA,
        letrero: conMostrar(letreroFijada(detenida, piezas.puedeDejarPasar())),
      };
    const { sola: automatica, atorada, lista: bajada, version: laBajada } = actualizador;
    const { ocupado } = trabajo;
    // La que se instala: la última puede venir en camino, o no haberse podido bajar.
    const version = (bajada && laBajada) || deLaQueSeHabla(base);
    const { alTerminar: pedida, intento } = actualizacion.leer();
    const esperando = bajada && esRegistro(pedida) && pedida.version === version;
    const hasta = piezas.hasta();
    const deEsa = { ...base, ultima: version };
    const conAviso = { ...base, ...paraVer(deEsa, { automatica, atorada, bajada, ocupado }) };
    const suyo = letrero(base, {
      automatica,
      bajada,
      version,
      trabajo,
      esperando,
      novedades: novedadesDe(piezas.novedades(), version),
      plataforma: piezas.plataforma,
      cuenta: hasta === null ? null : (hasta - ahora().getTime()) / 1000,
      noSePudo: esRegistro(intento) && intento.a === version && intento.no_se_pudo === true,
    });
    return {
      ...conAviso,
      corto: avisoCorto(conAviso, { automatica, ocupado, esperando }),
      letrero: suyo && conMostrar(suyo),
    };
  }

  return {
    estadoVersion,
    /** Sin `siempre`, sólo si cambió. */
    async avisarVersion({
      siempre = true,
      trabajo,
    }: {
      siempre?: boolean;
      trabajo?: QuienTrabaja;
    } = {}): Promise<void> {
      const estado = await estadoVersion(trabajo);
      const texto = JSON.stringify(estado);
      if (!siempre && texto === ultimo) return;
      ultimo = texto;
      piezas.decir(estado);
    },
  };
}
