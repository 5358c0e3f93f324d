// Lo que alguien escribió desde otra compu sobre un pendiente de ésta: lo contesta un asistente aparte, que sólo lee, y su
// respuesta queda en el pendiente. No decide nada.
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { bloques, deAgente, type SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { deClaudeCode, fallaDe, nadieLee } from '../../../asistente/sesiones/comun/fallas.ts';
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { Sesion } from '../../../asistente/sesiones/principal/proceso/sesion.ts';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { enElAno, entornoDelAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import { type Escrito, paraElAsistente } from '../comun/escritos.ts';
import type { Asuntos, PendienteAbierto } from './asunto.ts';

const INTENTOS = 3;
const ENTRE_INTENTOS = 10 * MINUTO;
const TOPE = 8 * MINUTO;
/** Lo que se le espera para que acabe por su cuenta. */
const GRACIA = 20 * SEGUNDO;

export type PiezasDeEscritos = Pick<
  Base,
  'anotar' | 'entorno' | 'foto' | 'linux' | 'programa' | 'programaConCarpetas' | 'sistema'
> & {
  registro: Pick<Base['registro'], 'auditoriasDeLaCompu'>;
  puerta: Pick<Puerta, 'leerJson'>;
  sesiones: Pick<SesionesDeLaApp, 'loVedado' | 'cuentaListaParaClientes'>;
  pendientes: Pick<NonNullable<Asuntos['pendientes']>, 'paraLaPlatica'>;
  alLimite: (ev: SessionEvent, abierta: number) => unknown;
  /** Que la respuesta llegue a la copia de quien escribió. */
  publicarCopia: ((trabajo: string) => unknown) | null;
  tope?: number;
  ahora?: () => number;
};

type Pendiente = PendienteAbierto & { platica_socio?: unknown[]; ejercicio?: string };

export function crearEscritos(piezas: PiezasDeEscritos) {
  const { anotar, linux, programa, sesiones, sistema, ahora = Date.now, tope = TOPE } = piezas;
  const equipo = { sistema, linux };
  const intentos = new Map<string, { n: number; cuando: number }>();
  let enCurso: Promise<void> | null = null;
  /** Llegó algo mientras se contestaba lo demás. */
  let hayMas = false;

  /** Lo que falta contestar, en el orden en que se escribió. */
  async function porContestar(trabajo: string): Promise<[Pendiente, Escrito][]> {
    const dicho = await piezas.puerta.leerJson(join(trabajo, '_control', 'pendientes.json'));
    const todos = esRegistro(dicho) && Array.isArray(dicho.pendientes) ? dicho.pendientes : [];
    return todos
      .filter((p): p is Pendiente => esRegistro(p) && p.estado === 'abierta')
      .flatMap(p =>
        registros(p.platica_socio)
          .filter(x => x.decision)
          .filter(x => !(esRegistro(x.respuesta) && x.respuesta.texto))
          .map((x): [Pendiente, Escrito] => [p, x as unknown as Escrito]),
      );
  }

  async function preguntarle(
    trabajo: string,
    ejemplo: boolean,
    p: Pendiente,
    x: Escrito,
  ): Promise<{ texto: string; leyo: boolean }> {
    const vedado = await sesiones.loVedado(trabajo);
    if (!vedado) return { texto: '', leyo: false };
    const conversacion = randomUUID();
    const entorno = piezas.entorno();
    const abierta = Date.now();
    // Lo anterior sí lo sabe; éste es el que contesta, y lo que sigue se contesta aparte.
    const suya = p.platica_socio ?? [];
    const antes = suya.slice(
      0,
      suya.findIndex(uno => (uno as Escrito).decision === x.decision),
    );
    let [texto, fallo, leyo, empezo] = ['', false, true, false];
    let reloj: NodeJS.Timeout | undefined;
    let alAcabar = () => {};
    const acabo = new Promise<void>(listo => {
      alAcabar = listo;
    });
    const sesion = new Sesion(
      {
        carpeta: trabajo,
        plugin: join(sistema.recursos, 'plugin'),
        env: {
          ...entorno,
          ...entornoDelAno(trabajo, p.ejercicio, linux),
          VAREMO_ROL: 'platica',
          VAREMO_PENDIENTE: piezas.pendientes.paraLaPlatica(
            { ...p, platica_socio: antes } as Pendiente,
            { conversacion },
          ),
        },
        modelo: ejemplo ? 'haiku' : entorno.VAREMO_MODELO,
        modo: 'aclaracion',
        vedado,
        conversacion: { id: conversacion, nueva: true },
        alEvento(ev) {
          if (ev.type === 'rate_limit_event') piezas.alLimite(ev, abierta);
          const falla = fallaDe(ev);
          fallo ||= falla !== null;
          // Sin internet, o con Claude caído, no alcanzó a leerlo.
          const nunca = !empezo && (falla === 'internet' || falla === 'ocupado');
          leyo &&= !nunca && !nadieLee(falla);
          if (ev.type === 'assistant' && !deAgente(ev) && !deClaudeCode(ev)) {
            empezo = true;
            texto = dichoEn(ev) || texto;
          }
          if (ev.type !== 'result') return;
          fallo ||= ev.is_error === true;
          texto = (typeof ev.result === 'string' && ev.result.trim()) || texto;
          sesion.cerrar();
        },
        alTerminar: () => alAcabar(),
      },
      equipo,
    );
    try {
      await sesion.abrir();
      sesion.enviar(paraElAsistente(p.id, x));
      reloj = setTimeout(() => {
        fallo = true;
        sesion.detener();
        sesion.cerrar();
        reloj = setTimeout(() => sesion.matar(), Math.min(GRACIA, tope));
      }, tope);
      await acabo;
      return { texto: fallo ? '' : texto, leyo };
    } finally {
      clearTimeout(reloj);
    }
  }

  async function contestar(trabajo: string, ejemplo: boolean, [p, x]: [Pendiente, Escrito]) {
    const suyos = intentos.get(x.decision) ?? { n: 0, cuando: Number.NEGATIVE_INFINITY };
    if (suyos.n >= INTENTOS || Math.abs(ahora() - suyos.cuando) < ENTRE_INTENTOS) return;
    intentos.set(x.decision, { n: suyos.n + 1, cuando: ahora() });
    const delEquipo = x.del_equipo === true;
    anotar(
      delEquipo
        ? `entre compus: le escribieron al asistente sobre ${p.id}; se lo paso`
        : `a distancia: el socio platicó ${p.id}; se lo paso al asistente`,
    );
    const { texto, leyo } = await preguntarle(trabajo, ejemplo, p, x);
    // Con el límite lleno o sin internet no lo leyó nadie: se sigue intentando hasta que haya.
    if (!leyo) intentos.set(x.decision, { n: suyos.n, cuando: ahora() });
    if (!texto) return;
    const { codigo, salida } = await programa(
      'pendientes.py',
      ['contestar_socio', `--id=${p.id}`, `--de=${x.decision}`, '--desde=-', '--json'],
      { cwd: trabajo, entrada: JSON.stringify({ texto }) },
    );
    const dicho = codigo === 0 ? ultimoJson(salida) : null;
    if (!esRegistro(dicho) || dicho.ok !== true) return;
    anotar(
      delEquipo
        ? `entre compus: el asistente contestó sobre ${p.id}`
        : `a distancia: el asistente le contestó al socio en ${p.id}`,
    );
    void piezas.publicarCopia?.(trabajo);
    if (delEquipo)
      void piezas.programaConCarpetas('del_equipo.py', ['publicar', '--json'], { cwd: trabajo });
  }

  async function todos(): Promise<void> {
    if (piezas.foto) return;
    for (const { trabajo, alta } of await piezas.registro.auditoriasDeLaCompu())
      for (const [, { decision }] of await porContestar(trabajo).catch(() => [])) {
        // Como está ahora: mientras se contestaba lo demás pudo resolverse, y lo recién contestado también lo sabe.
        const ahi = await porContestar(trabajo).catch(() => []);
        const uno = ahi.find(([, x]) => x.decision === decision);
        if (!uno) continue;
        // Sin cuenta no se gasta ningún intento.
        if (!(await sesiones.cuentaListaParaClientes())) return;
        const { ejercicio = null } = uno[0];
        await enElAno(trabajo, ejercicio, () =>
          contestar(trabajo, Boolean(alta.ejemplo), uno),
        ).catch(() =>
          anotar('el asistente no pudo contestar lo que le escribieron desde otra compu'),
        );
      }
  }

  async function hastaAcabar(): Promise<void> {
    do {
      hayMas = false;
      await todos();
    } while (hayMas);
  }

  /** De uno en uno, y una sola vuelta a la vez. */
  return function contestarEscritos(): Promise<void> {
    hayMas = true;
    enCurso ??= hastaAcabar().finally(() => {
      enCurso = null;
    });
    return enCurso;
  };
}

const dichoEn = (ev: SessionEvent): string =>
  bloques(ev)
    .flatMap(({ text, type }) => (type === 'text' && text ? [text] : []))
    .join('\n')
    .trim();
