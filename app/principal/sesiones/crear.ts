// Las sesiones del asistente en el proceso principal: cómo se arma la de cada auditoría, cuáles
// eventos llegan a la página y qué contesta lo que ella pide.
import { basename } from 'node:path';
import { errorDeClaude } from '../../comun/nube/conexion.ts';
import type { Alta } from '../../comun/nucleo/registros.ts';
import { errorDeLaApi, type SessionEvent } from '../../comun/sesiones/eventos.ts';
import type { Contenido } from '../../comun/sesiones/mensajes.ts';
import { sesiones as puente } from '../../comun/sesiones/puente.ts';
import type { TarjetaDePregunta } from '../../comun/sesiones/registros.ts';
import { ultimoJson } from '../programas/respuesta.ts';
import type { CorrerPrograma } from '../programas/tipos.ts';
import type { AlmacenDeChat } from './apuntes.ts';
import type { Equipo } from './equipo.ts';
import { detrasMaximo } from './limites.ts';
import { type FinDeEntrada, type ParaCrear, Sesiones } from './registro.ts';
import { Sesion } from './sesion.ts';
import { crearVivas } from './vivas.ts';

const JUNTOS = 150;

export interface PiezasDeSesiones {
  equipo: Equipo;
  /** La carpeta de datos de la aplicación. */
  datos: string;
  /** La memoria total de la compu, en bytes. */
  memoria: number;
  /** La aplicación se está fotografiando: no lleva cuenta de procesos. */
  foto: boolean;
  plugin: string;
  entorno(): NodeJS.ProcessEnv;
  programa: CorrerPrograma;
  /** La auditoría en pantalla. */
  carpeta(): string | null;
  leerAlta(trabajo: string): Alta | null;
  /** Un aviso a la página; si no hay ventana, se pierde. */
  decir(canal: string, dato?: unknown): void;
  chat: AlmacenDeChat & { podar(trabajo: string): number };
  /** Deja lista la historia de versiones de la carpeta, que la sesión no puede crear. */
  prepararHistorial(trabajo: string): unknown;
  /** Guarda los archivos de un mensaje y arma lo que le llega al asistente. */
  conAdjuntos(
    texto: string,
    rutas: readonly string[],
  ): Promise<{ contenido: Contenido } | { error: string }>;
  elegirArchivos(pedido: { titulo: string; varios: boolean }): Promise<string[]>;

  // Lo que ponen otros temas; sin ellos, esa parte no aplica.
  /** Las carpetas de la auditoría ya no están donde estaban. */
  seMudo?(trabajo: string, alta: Alta | null): boolean | Promise<boolean>;
  /** Las preguntas del asistente por pintar, con las que nombra el chat. */
  tarjetas?(trabajo: string, ids: ReadonlySet<string>): TarjetaDePregunta[];
  /** La cuenta de Claude ya puede recibir datos de clientes; null si no se sabe. */
  cuentaLista?(como: { fresco: boolean }): Promise<boolean | null>;
  /** Llegó cuánto lleva la cuenta de su límite. */
  alLimite?(ev: SessionEvent): unknown;
  /** Claude no contestó: conviene revisar la red. */
  revisarRed?(): unknown;
}

export function crearSesiones(piezas: PiezasDeSesiones) {
  const { equipo, plugin, entorno, decir, foto } = piezas;
  const vivas = foto ? null : crearVivas(piezas.datos, equipo, entorno);
  /** La auditoría cuya sesión ya tomó la página: sólo de ella le llegan eventos. */
  let adjunta: string | null = null;

  const seMudo = async (trabajo: string) =>
    (await piezas.seMudo?.(trabajo, piezas.leerAlta(trabajo))) ?? false;

  /** Lo que el asistente de esa auditoría no puede leer. */
  async function vedado(trabajo: string): Promise<string[]> {
    const args = ['vedado', '--para', 'coordinador'];
    const lista = ultimoJson((await piezas.programa('alta.py', args, { cwd: trabajo })).salida);
    return Array.isArray(lista) ? lista.map(String) : [];
  }

  async function crearSesion(trabajo: string, para: ParaCrear): Promise<Sesion | null> {
    if (await seMudo(trabajo)) return null;
    await piezas.prepararHistorial(trabajo);
    const base = entorno();
    const deEjemplo = Boolean(piezas.leerAlta(trabajo)?.ejemplo);
    return new Sesion(
      {
        carpeta: trabajo,
        plugin,
        vedado: await vedado(trabajo),
        ...(deEjemplo
          ? { modo: 'ejemplo', modelo: 'haiku', env: { ...base, VAREMO_ROL: 'ejemplo' } }
          : {
              modo: 'trabajo',
              modelo: base.VAREMO_MODELO,
              env: base,
              contexto: para.contexto,
            }),
        alEvento: para.alEvento,
        alSalir: para.alSalir,
        alTerminar: para.alTerminar,
        alAbrir: (proc, temporal) =>
          vivas?.anotar(trabajo, {
            ...(!equipo.linux.activo() && proc.pid !== undefined && { pid: proc.pid }),
            ...(temporal && { temporal }),
          }),
      },
      equipo,
    );
  }

  /** Lo que hagan otros temas con un evento no detiene a los eventos. */
  const aparte = (paso: () => unknown) => {
    void Promise.resolve()
      .then(paso)
      .catch(() => {});
  };

  function alEventoSesion(trabajo: string, ev: SessionEvent, enPantalla: boolean): void {
    if (ev.type === 'system' && ev.subtype === 'init')
      vivas?.anotar(trabajo, { sesion: String(ev.session_id ?? '') });
    if (ev.type === 'rate_limit_event') aparte(() => piezas.alLimite?.(ev));
    const error = errorDeLaApi(ev);
    if (error !== null) aparte(() => piezas.revisarRed?.());
    if (!enPantalla || adjunta !== trabajo) return;
    decir(
      puente.alEvento.canal,
      error === null ? ev : { ...ev, varemo_aviso: errorDeClaude(error) },
    );
  }

  function alTerminarSesion(trabajo: string, fin: FinDeEntrada): boolean {
    vivas?.quitar(trabajo);
    if (!fin.enPantalla || adjunta !== trabajo) return false;
    adjunta = null;
    decir(puente.alEvento.canal, {
      type: 'varemo_fin',
      codigo: fin.codigo,
      errores: fin.errores.slice(-600),
      ...(fin.leidos.length > 0 && { varemo_leidos: fin.leidos }),
    });
    return true;
  }

  let reloj: NodeJS.Timeout | undefined;
  /** Cuáles trabajan pudo cambiar; varios cambios juntos son un aviso. */
  function avisarAuditorias(): void {
    clearTimeout(reloj);
    reloj = setTimeout(() => decir('auditorias:cambio'), JUNTOS);
    reloj.unref();
  }

  const registro = new Sesiones({
    crear: crearSesion,
    alEvento: alEventoSesion,
    alTerminar: alTerminarSesion,
    alCambio: avisarAuditorias,
    chat: piezas.chat,
    maximo: foto ? 1 : detrasMaximo(piezas.memoria),
  });

  return {
    registro,
    vedado,
    seMudo,
    /** Al arrancar, antes de abrir ninguna: termina lo que dejó una aplicación cerrada de golpe. */
    terminarHuerfanas: async () => (await vivas?.terminarHuerfanas()) ?? [],
    /** La entrada de la auditoría en pantalla. */
    enVista: () => registro.de(piezas.carpeta()),
    cerrarSesiones(como?: { detener?: boolean; tope?: number }): Promise<number> {
      adjunta = null;
      return registro.cerrarTodas(como);
    },
    /** Otra auditoría (o ninguna) está en pantalla. */
    mirar(trabajo: string | null): void {
      if (trabajo !== adjunta) adjunta = null;
      registro.mirar(trabajo);
    },
    /** Desde aquí, los eventos de esa auditoría llegan a la página. */
    tomar(trabajo: string): void {
      adjunta = trabajo;
    },
    /** Si la cuenta de Claude puede recibir datos de clientes; antes de negar, se pregunta de nuevo. */
    async cuentaListaParaClientes(): Promise<boolean> {
      if (foto || !piezas.cuentaLista) return true;
      for (const fresco of [false, true])
        if ((await piezas.cuentaLista({ fresco }).catch(() => null)) !== false) return true;
      return false;
    },
    empresaDe: (trabajo: string) => piezas.leerAlta(trabajo)?.empresa || basename(trabajo),
  };
}

export type SesionesDeLaApp = ReturnType<typeof crearSesiones>;
