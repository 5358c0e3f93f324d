// La primera copia de la carpeta del cliente sigue por su cuenta: una auditoría a la vez, en el orden en
// que se pidieron, y aunque se cierre la aplicación. También la de otra carpeta que no se terminó.
import { basename, join } from 'node:path';
import {
  Falta,
  NoContesta,
  puerta,
  Roto,
  SinCarpeta,
} from '../../../cimientos/carpetas/principal/puerta.ts';
import { ROLES, type Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import {
  abiertosDe,
  anoPedido,
  enElAno,
  enSuAno,
  yaCerro,
} from '../../../cimientos/nucleo/principal/ano.ts';
import { mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { alFrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import { YA_NO_ESTA } from '../../../cimientos/puente/comun/tabla.ts';
import {
  carpetaDe,
  comoTrabajo,
  partesDe,
  type Trabajo,
} from '../../../cimientos/puente/comun/trabajo.ts';
import { juntoA } from '../../lista/principal/mudanza.ts';
import { type AvanceDeCopia, avanceVacio } from '../comun/avance.ts';
import {
  avisoAlTerminar,
  type CopiaDeFondo,
  type CopiaInicial,
  comoQuedo,
  copiando,
  DE_ROL,
  type EstadoDeCopia,
} from '../comun/fondo.ts';
import { copias as tabla } from '../comun/puente.ts';
import type { ComoAcabo } from '../comun/registros.ts';
import { type CopiarCarpeta, fallo, NO_SE_PUDO } from './copiar.ts';
import { misma } from './misma.ts';
import { delAno } from './permisos.ts';

const ESPERA_OCUPADA = 20_000;
const VECES = 30;
const NO_ACABABA = 'Otra copia de esta carpeta no terminaba: vuelve a copiarla en unos minutos.';

type DeLaBase = Pick<
  Base,
  'abierta' | 'anotar' | 'datos' | 'estado' | 'foto' | 'linux' | 'notificar' | 'registro' | 'vive'
>;

interface Piezas extends DeLaBase {
  copiarCarpeta: CopiarCarpeta;
  /** La Mac no dejó leer la carpeta de la abierta. */
  alFaltarPermiso: () => void;
  /** El panel da otra vuelta. */
  otraVuelta: () => void;
  /** La auditoría cuyas carpetas se están preparando: eso las copia. Sin `sigue` se cortó, y la página la retoma al abrir. */
  enPreparacion: () => Promise<{ trabajo: Trabajo; sigue: boolean } | null>;
  espera?: number;
}

interface Pendiente {
  trabajo: Trabajo;
  /** Sin él, la del cliente. */
  rol?: Rol;
  desde: string;
}

interface Entrada {
  copia: CopiaDeFondo;
  desde: string;
  /** Lo mismo mientras no cambie de estado: el panel no se vuelve a pintar por cada archivo. */
  corta: CopiaInicial;
  /** La carpeta cambió mientras se copiaba. */
  otraVez?: true;
  /** Espera a que acabe otra copia de su carpeta. */
  yaAcabo?: () => void;
}

const pendientesDe = (leido: unknown): Pendiente[] =>
  (Array.isArray(leido) ? leido : []).filter(
    uno => esRegistro(uno) && typeof uno.trabajo === 'string',
  );

/** Cada año de una auditoría tiene sus copias. */
const clave = (trabajo: Trabajo, rol: Rol = 'cliente') => `${rol} ${trabajo}`;

const ahora = () => new Date().toISOString();

export function crearFondo(piezas: Piezas) {
  const { abierta, anotar, copiarCarpeta, estado, foto, linux, notificar, registro, vive } = piezas;
  const { espera = ESPERA_OCUPADA } = piezas;
  const abrio = Date.now();
  const cuaderno = crearCuaderno(join(piezas.datos, 'copias_de_fondo.json'), pendientesDe);
  const entradas = new Map<string, Entrada>();

  function poner(trabajo: Trabajo, rol: Rol, desde = ahora(), retomada = false): Entrada {
    const copia: CopiaDeFondo = {
      ...avanceVacio(),
      trabajo,
      rol,
      estado: 'en_fila',
      ...(retomada && { retomada: true }),
    };
    const entrada = { copia, desde, corta: cortaDe(copia) };
    entradas.set(clave(trabajo, rol), entrada);
    return entrada;
  }
  const cortaDe = ({ trabajo, rol, estado }: CopiaDeFondo): CopiaInicial => ({
    trabajo,
    rol,
    estado,
  });

  /** Guardar nunca detiene una copia: cortada, se reconoce por lo que dejó dicho. */
  const guardar = () =>
    cuaderno
      .cambiar(() =>
        [...entradas.values()]
          .filter(({ copia }) => copiando(copia))
          .map(({ copia: { trabajo, rol }, desde }) => ({
            trabajo,
            desde,
            ...(rol !== 'cliente' && { rol }),
          })),
      )
      .catch(error => anotar(`copias: no se guardó su lista: ${mensajeDe(error)}`));

  function pasar(entrada: Entrada, cambio: Partial<CopiaDeFondo>): void {
    entrada.copia = { ...entrada.copia, ...cambio };
    entrada.corta = cortaDe(entrada.copia);
    avisar(estado, tabla.alFondoCopia, entrada.copia);
  }

  /** Lo que dejó pendiente la vez pasada cuenta desde el principio, aunque todavía no arranque. */
  let cargada: Promise<void> | null = null;
  const cargar = () => {
    cargada ??= foto ? Promise.resolve() : leerPendientes().catch(() => {});
    return cargada;
  };
  async function leerPendientes(): Promise<void> {
    const pendientes = await cuaderno.leer();
    const conocidas = registro.leerRegistro().recientes;
    for (const { trabajo, rol = 'cliente', desde } of pendientes)
      if (
        !entradas.has(clave(trabajo, rol)) &&
        conocidas.includes(carpetaDe(trabajo)) &&
        ROLES.includes(rol)
      )
        poner(trabajo, rol, typeof desde === 'string' ? desde : ahora(), true);
  }

  /** La del año en que se pregunta; si no se dice cuál, la que siga copiándose. */
  function entradaDe(carpeta: string, rol: Rol = 'cliente'): Entrada | undefined {
    if (anoPedido(carpeta) !== null) return entradas.get(clave(enSuAno(carpeta), rol));
    const suyas = [...entradas.values()].filter(
      ({ copia }) => copia.rol === rol && carpetaDe(copia.trabajo) === carpeta,
    );
    return suyas.find(({ copia }) => copiando(copia)) ?? suyas[0];
  }

  async function comoVa(carpeta: string, rol?: Rol): Promise<CopiaDeFondo | null> {
    await cargar();
    return entradaDe(carpeta, rol)?.copia ?? null;
  }

  // --- Copiar

  async function altaDe(trabajo: string): Promise<Alta | string> {
    try {
      return await registro.exigirAlta(trabajo);
    } catch (error) {
      // Sin su disco no se sabe que ya no esté.
      const yaNo =
        (error instanceof Falta && !(error instanceof SinCarpeta)) || error instanceof Roto;
      return yaNo ? YA_NO_ESTA : mensajeDe(error);
    }
  }

  async function copiar(entrada: Entrada): Promise<ComoAcabo> {
    const { trabajo, rol } = entrada.copia;
    const { carpeta, ejercicio } = partesDe(trabajo);
    const alAvance = (va: AvanceDeCopia) => {
      entrada.copia = { ...entrada.copia, ...va };
    };
    for (let vez = 0; ; vez++) {
      const alta = await altaDe(carpeta);
      if (typeof alta === 'string') return fallo(alta);
      const acabo = await enElAno(carpeta, ejercicio, () =>
        copiarCarpeta(rol, carpeta, alAvance),
      ).catch(() => fallo(NO_SE_PUDO));
      if (estado.saliendo) return acabo;
      if (entrada.otraVez) {
        delete entrada.otraVez;
        vez = -1;
      } else if (!acabo.ocupada) return acabo;
      else if (vez === VECES) return { ...acabo, error: NO_ACABABA };
      else
        await new Promise<void>(listo => {
          entrada.yaAcabo = listo;
          setTimeout(listo, espera).unref();
        });
    }
  }

  async function avisarFin({ trabajo, rol, estado: fin }: CopiaDeFondo): Promise<void> {
    const carpeta = carpetaDe(trabajo);
    if (abierta() === carpeta && (await alFrente(estado))) return;
    const alta = await registro.leerAlta(carpeta);
    await notificar(avisoAlTerminar({ estado: fin, rol }, alta?.empresa || basename(carpeta)));
  }

  async function hacer(entrada: Entrada): Promise<void> {
    const { trabajo, rol } = entrada.copia;
    const carpeta = carpetaDe(trabajo);
    pasar(entrada, { estado: 'copiando' });
    const acabo = await copiar(entrada);
    // Al salir no falló: se queda apuntada y sigue al volver a abrir.
    if (estado.saliendo) return;
    pasar(entrada, { estado: acabo.ok ? 'lista' : 'fallo', ...acabo });
    await guardar();
    const fin = acabo.ok
      ? `lista (${acabo.resultado?.archivos ?? 0} archivos)`
      : acabo.sinPermiso
        ? 'sin permiso para leerla'
        : 'no terminó';
    anotar(`copias: ${DE_ROL[rol]} de «${basename(carpeta)}», de fondo: ${fin}`);
    if (abierta() === carpeta) {
      if (acabo.sinPermiso) piezas.alFaltarPermiso();
      piezas.otraVuelta();
    }
    await avisarFin(entrada.copia).catch(() => {});
  }

  /** Acaba cuando la carpeta que copia no contesta: ella sigue, y las demás no la esperan. */
  async function dejaDeContestar(entrada: Entrada): Promise<void> {
    const { trabajo, rol } = entrada.copia;
    const { carpeta, ejercicio } = partesDe(trabajo);
    let contesta = true;
    while (contesta && copiando(entrada.copia)) {
      await new Promise(listo => setTimeout(listo, espera).unref());
      const alta = await registro.leerAlta(carpeta);
      const { carpetas } = await enElAno(carpeta, ejercicio, () => delAno(carpeta, alta));
      contesta = await puerta.datos(carpetas?.[rol] ?? carpeta).then(
        () => true,
        error => !(error instanceof NoContesta),
      );
    }
  }

  let corriendo = false;
  async function correr(): Promise<void> {
    if (corriendo) return;
    corriendo = true;
    try {
      while (!estado.saliendo) {
        const sigue = [...entradas.values()].find(({ copia }) => copia.estado === 'en_fila');
        if (!sigue) return;
        await Promise.race([hacer(sigue), dejaDeContestar(sigue)]);
      }
    } finally {
      corriendo = false;
    }
  }

  // --- Lo que se cortó

  /** Lo que la copia de esa carpeta dice de sí misma; null si nunca empezó, o era de otra carpeta. */
  async function dichoPor(
    trabajo: Trabajo,
    espejo: string,
    carpeta?: string,
  ): Promise<EstadoDeCopia | null> {
    const dicho = await puerta
      .leerJson(join(espejo, '_control', 'estado.json'))
      .catch(async error => {
        // Su lugar se hace al empezarla, junto a su auditoría. Si es otro, ella se movió y sus carpetas se escogen otra vez.
        const sinEmpezar =
          error instanceof SinCarpeta && (await juntoA(carpetaDe(trabajo), [espejo]));
        if (!sinEmpezar) throw error;
      });
    if (!esRegistro(dicho) || !esRegistro(dicho.copia)) return null;
    const { origen, copia } = dicho;
    const esDeEsa = !carpeta || typeof origen !== 'string' || (await misma(origen, carpeta));
    return esDeEsa ? (copia as EstadoDeCopia) : null;
  }

  /** Las que ya dijeron en qué se quedaron. */
  const vistas = new Set<string>();

  /**
   * Las primeras copias que se quedaron a medias sin quedar apuntadas, las haya empezado quien sea. Contesta si ya se supo
   * de todas: en una compu ocupada, o en un disco lento, alguna carpeta puede no contestar a la primera.
   */
  async function buscarIncompletas(): Promise<boolean> {
    let seSupo = true;
    const preparando = await piezas.enPreparacion();
    // En Windows el proceso es de Linux: su número no dice nada aquí.
    const sigue = linux.activo() ? () => false : vive;
    const noContesto = () => {
      seSupo = false;
      return null;
    };
    for (const carpeta of registro.leerRegistro().recientes) {
      const alta = await altaDe(carpeta);
      if (typeof alta === 'string') {
        if (alta === YA_NO_ESTA) continue;
        noContesto();
        // Al volver se sabe otra vez que se cortó; empezar sin ella la daría por fallida.
        for (const [cual, { copia }] of entradas)
          if (
            copia.retomada &&
            copia.estado === 'en_fila' &&
            carpetaDe(copia.trabajo) === carpeta
          ) {
            entradas.delete(cual);
            vistas.delete(cual);
          }
        continue;
      }
      if (alta.ejemplo || alta.prueba) continue;
      for (const ejercicio of (await abiertosDe(carpeta, alta).catch(noContesto)) ?? []) {
        const trabajo = comoTrabajo(carpeta, ejercicio);
        if (trabajo === preparando?.trabajo && (preparando.sigue || pasadas === 0)) {
          // Si la página no la retoma, en la siguiente búsqueda se copia aquí.
          if (!preparando.sigue) noContesto();
          continue;
        }
        const { carpetas = {}, espejos = {} } = alta.ejercicios?.[ejercicio] ?? {};
        for (const rol of ROLES) {
          const cual = clave(trabajo, rol);
          if (!espejos[rol] || entradas.has(cual) || vistas.has(cual)) continue;
          await siSeCorto(trabajo, rol, espejos[rol], carpetas[rol]).then(
            () => vistas.add(cual),
            noContesto,
          );
        }
      }
    }
    return seSupo;

    async function siSeCorto(trabajo: Trabajo, rol: Rol, espejo: string, origen?: string) {
      const copia = await dichoPor(trabajo, espejo, origen);
      const quedo = comoQuedo(copia, abrio, sigue);
      if (!copia && !origen) return;
      // La que no está no se puede copiar, pero su disco se puede conectar después que Varemo.
      if (!copia && !(await puerta.datos(origen!))) throw new Falta();
      if (quedo === 'fallo')
        pasar(poner(trabajo, rol), { estado: 'fallo', ...fallo(copia?.error || NO_SE_PUDO) });
      if (quedo !== 'cortada') return;
      const { carpeta, ejercicio } = partesDe(trabajo);
      // Con el legajo cerrado se quedan como se firmaron.
      if (await enElAno(carpeta, ejercicio, () => yaCerro(carpeta)).catch(() => false)) return;
      poner(trabajo, rol, ahora(), true);
      anotar(`copias: ${DE_ROL[rol]} de «${basename(carpeta)}» se había cortado; sigue sola`);
    }
  }

  /** Cuándo se buscan otra vez las que no contestaron: cada vez más espaciado. */
  let sigueEn = 0;
  let pasadas = 0;

  return {
    comoVa,
    /** La de esa auditoría mientras no acaba: nadie más toca esa carpeta. */
    async copiaInicialDe(carpeta: string): Promise<CopiaDeFondo | null> {
      const copia = await comoVa(carpeta);
      return copiando(copia) ? copia : null;
    },
    async copiaInicialCorta(carpeta: string): Promise<CopiaInicial | null> {
      return copiando(await comoVa(carpeta)) ? entradaDe(carpeta)!.corta : null;
    },
    async copiarDeFondo(carpeta: string, rol: Rol = 'cliente'): Promise<CopiaDeFondo> {
      await cargar();
      const antes = entradaDe(carpeta, rol)?.copia;
      if (copiando(antes)) return antes;
      const entrada = poner(antes?.trabajo ?? enSuAno(carpeta), rol);
      await guardar();
      pasar(entrada, {});
      void correr();
      return entrada.copia;
    },
    /** Alguien más la copió: si no se terminó, se dice hasta que se termine. */
    acabo(carpeta: string, rol: Rol, acabo: ComoAcabo): void {
      const entrada = entradaDe(carpeta, rol);
      if (!acabo.ocupada) entrada?.yaAcabo?.();
      if (copiando(entrada?.copia) || estado.saliendo) return;
      const fallo = !acabo.ok && !acabo.ocupada && !acabo.sinPermiso;
      if (fallo || (acabo.ok && entrada?.copia.estado === 'fallo'))
        pasar(entrada ?? poner(enSuAno(carpeta), rol), {
          estado: fallo ? 'fallo' : 'lista',
          ...acabo,
        });
    },
    /** La carpeta es otra: la copia en marcha no acaba sin haber copiado la nueva. */
    cambioLaCarpeta(carpeta: string, rol: Rol): void {
      const entrada = entradaDe(carpeta, rol);
      if (entrada?.copia.estado === 'copiando') entrada.otraVez = true;
    },
    /** Una vez, en cuanto hay con qué; y otras mientras de alguna carpeta no se sepa. `volvio`: alguna ya pudo contestar. */
    async retomar(volvio = false): Promise<void> {
      const toca = volvio ? pasadas > 0 && Number.isFinite(sigueEn) : Date.now() >= sigueEn;
      if (!toca || foto || !estado.ventana || (linux.activo() && !linux.listo())) return;
      sigueEn = Number.POSITIVE_INFINITY;
      const antes = new Set(pasadas > 0 ? entradas.values() : []);
      await cargar();
      const seSupo = await buscarIncompletas().catch(() => false);
      if (!seSupo) sigueEn = Date.now() + espera * Math.min(2 ** pasadas++, VECES);
      await guardar();
      for (const entrada of entradas.values())
        if (!antes.has(entrada) && entrada.copia.estado !== 'copiando') pasar(entrada, {});
      void correr();
    },
  };
}

export type Fondo = ReturnType<typeof crearFondo>;
