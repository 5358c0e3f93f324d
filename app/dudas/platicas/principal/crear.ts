// Las pláticas aparte del chat: cada una es su propia sesión de Claude Code, que sólo lee y se guarda
// para otro día.
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { conAviso, fallaDe } from '../../../asistente/sesiones/comun/fallas.ts';
import { textoDe } from '../../../asistente/sesiones/comun/mensajes.ts';
import { sinNota } from '../../../asistente/sesiones/principal/adjuntos/adjuntos.ts';
import type { ConAdjuntos } from '../../../asistente/sesiones/principal/adjuntos/subir.ts';
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { idDeSesion } from '../../../asistente/sesiones/principal/proceso/rastro.ts';
import { Sesion } from '../../../asistente/sesiones/principal/proceso/sesion.ts';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { anoPedido, enElAno, entornoDelAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { type Anotar, aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import {
  type ClarificationEntry,
  delCorreccion,
  delPapel,
  delPendiente,
  vencidas,
  yaVencio,
} from '../comun/aclaraciones.ts';
import {
  type AbrirAclaracion,
  type AbrirADistancia,
  type AclaracionAbierta,
  aclaraciones as puente,
  YA_SE_DECIDIO,
} from '../comun/puente_aclaraciones.ts';
import { type Asunto, type Asuntos, asuntoDe } from './asunto.ts';
import { crearDicho } from './dicho.ts';
import { agregarAclaracion, leerLista, tocarAclaracion, traerLista } from './lista.ts';
import { loPropuesto } from './propuesto.ts';

export interface PiezasDeAclaraciones extends Asuntos {
  sistema: Sistema;
  linux: Linux;
  foto: boolean;
  estado: Estado;
  entorno(): NodeJS.ProcessEnv;
  registro: Pick<Registro, 'leerAlta' | 'leerRegistro'>;
  sesiones: Pick<SesionesDeLaApp, 'loVedado' | 'seMudo' | 'cuentaListaParaClientes'>;
  conAdjuntos: ConAdjuntos;
  anotar: Anotar;
  /** Llegó cuánto lleva la cuenta de su límite. */
  alLimite: ((ev: SessionEvent, abierta: number) => unknown) | null;
  /** Llegó algo de Claude: dice si le aceptó la cuenta. */
  alContestar: ((ev: SessionEvent) => unknown) | null;
  /** Las pláticas del socio desde una copia. */
  distancia: {
    abrir(pedido: AbrirADistancia): Promise<{ id: string } | { error: string } | null>;
    /** Acaba con ella y con todo lo suyo. */
    acabar(id: string): unknown;
  } | null;
}

/** Una que no es de ninguna auditoría de esta compu. */
export interface PlaticaAparte {
  carpeta: string;
  vedado: readonly string[];
  /** Con qué llega el asistente. */
  entorno: NodeJS.ProcessEnv;
  /** Su proceso acabó. */
  alTerminar(): void;
}

export interface Platica {
  sesion: Pick<Sesion, 'enviar' | 'cerrar' | 'detener' | 'escucha' | 'matar'>;
  /** Cuándo, en milisegundos. */
  abierta: number;
  /** La auditoría de la que se platica; null es una plática a distancia. */
  trabajo: string | null;
  /** Lo que se quedó sin leer la vez pasada: va antes del siguiente mensaje. */
  sinLeer?: string | null;
  /** Se está continuando, y Claude Code todavía no empieza un turno: puede ya no tenerla. */
  porContinuar?: Asunto | null;
  /** Ya no le cabe a Claude, o le pesan sus fotos: sigue en otra conversación, que sabe lo que se dijo. */
  llena?: boolean;
  asunto?: Asunto;
  /** Quienes ya regresaron a ella mientras se cerraba. */
  vuelven?: (() => void)[];
}

/** Mientras la persona escribía se resolvió, aquí o en otra compu: volver a intentarlo no sirve. */
const yaNoEsta = ({ correccion }: AbrirAclaracion): string =>
  correccion ? YA_SE_DECIDIO : 'Ese pendiente ya no está abierto: se resolvió mientras tanto.';

/** Lo que se le da a una para cerrarse sola antes de terminarla. */
const SU_CIERRE = 10_000;

export function crearAclaraciones(piezas: PiezasDeAclaraciones) {
  const { sistema, linux, estado, registro, sesiones } = piezas;
  const equipo = { sistema, linux };
  const dicho = crearDicho(equipo, piezas.entorno);
  /** Las que tienen su proceso corriendo. */
  const conversaciones = new Map<string, Platica>();
  /** Las que se borran en cuanto acabe su proceso. */
  const porLimpiar = new Set<string>();
  const contestando = new Set<string>();
  /** La persona cerró su hoja: si le contestaban, o empezaba otra vez, se cierra al acabar. */
  const dejadas = new Set<string>();

  function alEvento(id: string, ev: SessionEvent): void {
    const platica = conversaciones.get(id);
    if (ev.type === 'rate_limit_event' && platica)
      void aparte(() => piezas.alLimite?.(ev, platica.abierta), piezas.anotar);
    void aparte(() => piezas.alContestar?.(ev), piezas.anotar);
    // Sin un turno antes, un resultado sólo dice que no la encontró: empieza otra al cerrarse.
    if (platica?.porContinuar && ev.type === 'result') return;
    if (platica && ev.type === 'system' && ev.subtype === 'init') platica.porContinuar = null;
    if (platica && ['largo', 'pesado'].includes(fallaDe(ev) ?? '')) platica.llena = true;
    if (ev.type === 'result') {
      contestando.delete(id);
      if (platica?.llena || dejadas.has(id)) platica?.sesion.cerrar();
    }
    avisar(estado, puente.alAclaracion, { id, ev: conAviso(ev) });
  }

  function alTerminar(id: string, codigo: number | null): void {
    const platica = conversaciones.get(id);
    conversaciones.delete(id);
    const sigue = platica?.llena ? platica.asunto : codigo ? platica?.porContinuar : null;
    const yaAcabo = () => {
      for (const f of platica?.vuelven ?? []) f();
    };
    if (sigue && platica?.trabajo && !porLimpiar.has(id)) {
      void volverAEmpezar(platica.trabajo, id, sigue).then(yaAcabo);
      return;
    }
    contestando.delete(id);
    if (porLimpiar.delete(id)) void dicho.borrar(id).catch(() => {});
    else if (platica) void dicho.recordar(id).catch(() => {});
    // Para quien ya regresó no acabó: la está abriendo otra vez.
    if (platica?.vuelven) yaAcabo();
    else avisar(estado, puente.alAclaracion, { id, ev: { type: 'varemo_fin' } });
  }

  /** Se estaba cerrando: Claude Code no abre la misma conversación hasta que ese proceso acaba. */
  async function esperarQueCierre(platica: Platica): Promise<void> {
    const acabo = new Promise<true>(listo => {
      platica.vuelven = [...(platica.vuelven ?? []), () => listo(true)];
    });
    if (await aLoMas(SU_CIERRE, acabo)) return;
    platica.sesion.matar();
    await aLoMas(SU_CIERRE, acabo);
  }

  /** Claude Code no la pudo continuar: la persona sigue platicando en una nueva, sin repetir nada. */
  async function volverAEmpezar(trabajo: string, id: string, asunto: Asunto): Promise<void> {
    try {
      await dicho.volverAEmpezar(id);
      await iniciar(trabajo, id, asunto);
      const platica = conversaciones.get(id);
      if (platica?.sinLeer && contestando.has(id)) {
        platica.sesion.enviar(platica.sinLeer);
        platica.sinLeer = null;
      } else if (dejadas.has(id)) platica?.sesion.cerrar();
    } catch (error) {
      piezas.anotar(`no se pudo continuar una plática (${(error as Error).message})`);
      alTerminar(id, null);
    }
  }

  async function iniciar(trabajo: string, id: string, asunto: Asunto): Promise<void> {
    const [vedado, alta, leido] = await Promise.all([
      sesiones.loVedado(trabajo),
      registro.leerAlta(trabajo),
      dicho.leer(id),
    ]);
    if (!vedado) throw new Error('no se supo qué no puede leer');
    // Otra petición la abrió mientras tanto.
    if (conversaciones.has(id)) return;
    const previo = leido.perdida ? await dicho.volverAEmpezar(id) : leido;
    const entorno = piezas.entorno();
    const sesion = new Sesion(
      {
        carpeta: trabajo,
        plugin: join(sistema.recursos, 'plugin'),
        env: {
          ...entorno,
          ...entornoDelAno(trabajo, asunto.ejercicio, linux),
          ...asunto.entorno(id),
        },
        modelo: alta?.ejemplo ? 'haiku' : entorno.VAREMO_MODELO,
        modo: 'aclaracion',
        vedado,
        // Una en la que nunca se llegó a decir nada no se puede continuar: empieza.
        conversacion: {
          id,
          nueva: !previo.guardada,
          compact: join(dicho.carpetaDe(id), 'compact'),
        },
        contexto: previo.contexto,
        alEvento: ev => alEvento(id, ev),
        alTerminar: codigo => alTerminar(id, codigo),
      },
      equipo,
    );
    const porContinuar = previo.guardada ? asunto : null;
    conversaciones.set(id, {
      sesion,
      abierta: Date.now(),
      trabajo,
      asunto,
      sinLeer: previo.sinLeer,
      porContinuar,
    });
    dicho.empezar(id, previo);
    try {
      await sesion.abrir();
    } catch (error) {
      conversaciones.delete(id);
      throw error;
    }
  }

  /** La abre en su carpeta. De lo que se diga, aquí no se guarda nada. */
  async function abrirAparte(id: string, suya: PlaticaAparte): Promise<void> {
    const entorno = piezas.entorno();
    const sesion = new Sesion(
      {
        carpeta: suya.carpeta,
        vedado: suya.vedado,
        modo: 'aclaracion',
        plugin: join(sistema.recursos, 'plugin'),
        env: { ...entorno, ...suya.entorno },
        modelo: entorno.VAREMO_MODELO,
        conversacion: { id, nueva: true, compact: join(suya.carpeta, '.compact') },
        alEvento: ev => alEvento(id, ev),
        alTerminar() {
          conversaciones.delete(id);
          contestando.delete(id);
          avisar(estado, puente.alAclaracion, { id, ev: { type: 'varemo_fin' } });
          suya.alTerminar();
        },
      },
      equipo,
    );
    conversaciones.set(id, { sesion, abierta: Date.now(), trabajo: null });
    try {
      await sesion.abrir();
    } catch (error) {
      conversaciones.delete(id);
      throw error;
    }
  }

  /** Borra todo lo suyo, ya o en cuanto acabe su proceso. */
  async function borrar(id: string): Promise<void> {
    const platica = conversaciones.get(id);
    if (!platica) return dicho.borrar(id);
    porLimpiar.add(id);
    platica.sesion.cerrar();
  }

  /** Sin su carpeta no hay pláticas: se dice en la bitácora y no se espera. */
  const alcanza = (trabajo: string): Promise<boolean> =>
    traerLista(trabajo).then(
      () => true,
      error => {
        piezas.anotar(`no se pudieron leer las pláticas (${error.message})`);
        return false;
      },
    );

  async function abrir(
    pedido: AbrirAclaracion,
    trabajo: string,
  ): Promise<AclaracionAbierta | { error: string } | null> {
    if (!(await sesiones.cuentaListaParaClientes())) return null;
    if (!pedido || piezas.foto || (await sesiones.seMudo(trabajo))) return null;
    if (!(await alcanza(trabajo))) return null;
    const previa = leerLista(trabajo).find(una => una.id === pedido.id && una.estado === 'abierta');
    // Al papel le puede faltar ya otra cosa que cuando se empezó a platicar.
    const sobre = previa ? { ...previa, nota: pedido.nota ?? null } : pedido;
    const asunto = await asuntoDe(piezas, trabajo, sobre);
    if (!asunto) return pedido.pendiente || pedido.correccion ? { error: yaNoEsta(pedido) } : null;
    const creada = new Date().toISOString();
    const entrada: ClarificationEntry = previa ?? {
      id: randomUUID(),
      ...asunto.entrada,
      creada,
      usada: creada,
      estado: 'abierta',
    };
    const { id } = entrada;
    const abierta = { ...entrada, ...(previa && { propuso: await loPropuesto(trabajo, id) }) };
    dejadas.delete(id);
    const corre = conversaciones.get(id);
    if (corre) {
      if (!corre.sesion.escucha) await esperarQueCierre(corre);
      if (conversaciones.get(id)?.sesion.escucha)
        return { ...abierta, contesta: contestando.has(id) };
    }
    try {
      await iniciar(trabajo, id, asunto);
      // A la lista sólo llega la que sí abrió.
      if (!previa) await agregarAclaracion(trabajo, entrada);
      return abierta;
    } catch (error) {
      if (!previa) await borrar(id);
      piezas.anotar(`no se pudo abrir una plática (${(error as Error).message})`);
      return null;
    }
  }

  /** La cierra para siempre. */
  async function limpiar(trabajo: string, id: string): Promise<ClarificationEntry | null> {
    const cerrada = new Date().toISOString();
    await traerLista(trabajo);
    const entrada = tocarAclaracion(trabajo, id, { estado: 'cerrada', cerrada });
    await borrar(id);
    return entrada;
  }

  const respuestas: Respuestas<typeof puente> = {
    async aclaraciones(sobre, trabajo) {
      if (!sobre || !(await alcanza(trabajo))) return [];
      const lista = leerLista(trabajo);
      if (sobre.correccion)
        return delCorreccion(lista, sobre.correccion, sobre.para === 'socio' ? 'socio' : 'persona');
      if (sobre.pendiente) return delPendiente(lista, sobre.pendiente);
      return delPapel(lista, sobre.rubro, sobre.papel, anoPedido(trabajo));
    },

    async historialAclaracion(id) {
      if (!idDeSesion(id)) return [];
      const { mensajes, sinLeer } = await dicho.leer(id);
      const todos = sinLeer ? [...mensajes, { quien: 'tuya' as const, texto: sinLeer }] : mensajes;
      const ultimo = contestando.has(id) ? null : todos.at(-1);
      return todos.map(uno =>
        uno.quien === 'tuya'
          ? {
              ...uno,
              ...sinNota(uno.texto),
              ...(uno === ultimo && { sinRespuesta: true as const }),
            }
          : uno,
      );
    },

    abrirAclaracion: abrir,

    async enviarAclaracion({ id, texto: escrito, adjuntos = [] }) {
      const platica = conversaciones.get(id);
      if (!platica?.sesion.escucha) return false;
      const { asunto, sesion, trabajo } = platica;
      const texto = String(escrito);
      if (trabajo === null) {
        contestando.add(id);
        return sesion.enviar(texto);
      }
      const entrada = leerLista(trabajo).find(una => una.id === id);
      const subir = () =>
        piezas.conAdjuntos(trabajo, texto, adjuntos.map(String), {
          origen: 'aclaracion',
          rubro: entrada?.rubro,
          papel: entrada?.papel ?? null,
        });
      const hecho =
        adjuntos.length > 0
          ? await enElAno(trabajo, asunto?.ejercicio ?? null, subir)
          : { contenido: texto };
      if ('error' in hecho) return hecho;
      // Pudo acabar mientras se copiaban los archivos.
      if (!sesion.escucha) return false;
      const { sinLeer } = platica;
      platica.sinLeer = null;
      const dice = textoDe(hecho.contenido);
      // Si la persona lo mandó otra vez, también con los mismos archivos, no va dos veces.
      if (sinLeer !== dice.trim()) {
        if (sinLeer) sesion.enviar(sinLeer);
        dicho.escribio(id, dice);
      }
      sesion.enviar(hecho.contenido);
      contestando.add(id);
      tocarAclaracion(trabajo, id, { usada: new Date().toISOString() });
      return true;
    },

    cerrarAclaracion(id) {
      dejadas.add(id);
      if (!contestando.has(id)) conversaciones.get(id)?.sesion.cerrar();
      return true;
    },

    async limpiarAclaracion(id, trabajo) {
      return idDeSesion(id) ? limpiar(trabajo, id) : null;
    },

    async abrirPlaticaDistancia(pedido) {
      if (piezas.foto || !(await sesiones.cuentaListaParaClientes())) return null;
      return (await piezas.distancia?.abrir(pedido)) ?? null;
    },

    limpiarPlaticaDistancia(id) {
      void piezas.distancia?.acabar(id);
      return true;
    },
  };

  async function limpiarVencidas(): Promise<void> {
    // Lo que Claude Code guardó allá no se podría borrar, y sin su carpeta ya nadie sabría cuál era.
    if (linux.activo() && !(await linux.revisar())) return;
    for (const trabajo of registro.leerRegistro().recientes)
      try {
        await traerLista(trabajo);
        const lista = leerLista(trabajo);
        for (const { id } of vencidas(lista))
          if (!conversaciones.has(id)) await limpiar(trabajo, id);
        // Si la aplicación se cerró de golpe, sus archivos pudieron quedarse.
        for (const { id, estado: como } of lista)
          if (como === 'cerrada' && !conversaciones.has(id) && existsSync(dicho.carpetaDe(id)))
            await dicho.borrar(id);
      } catch {
        // Las de una auditoría que no se alcanza no detienen a las demás.
      }
    // También las de una que ya no está en la lista, o cuya lista de pláticas se dañó: nadie más las borraría.
    for (const id of await dicho.sinUsoDesde(yaVencio()))
      if (!conversaciones.has(id)) await dicho.borrar(id).catch(() => {});
  }

  return {
    respuestas,
    conversaciones,
    abrirAparte,
    limpiarVencidas,
    /** Alguna está contestando. */
    contesta: () => contestando.size > 0,
    /** Las deja para otro día: al cerrar las ventanas o al salir de la cuenta de Claude. */
    cerrarPlaticas(): void {
      for (const { sesion } of conversaciones.values()) sesion.cerrar();
    },
  };
}

export type Aclaraciones = ReturnType<typeof crearAclaraciones>;
