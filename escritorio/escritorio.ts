// El escritorio de la aplicación: una ventana sobre un navegador de la familia Chromium que la compu
// ya tiene, y lo que un programa de escritorio pide del sistema.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { elegidores } from './elegir.ts';
import { achicarFoto } from './fotos.ts';
import { buscarNavegador } from './navegador/buscar.mjs';
import { encender, type Navegador } from './navegador/proceso.ts';
import type { Suceso } from './navegador/protocolo.ts';
import { ORIGEN } from './navegador/servidor.ts';
import { portapapeles } from './portapapeles.ts';
import { abrirConSuPrograma, alDespertar, alTerminarLaSesion, reabrirAlAcabar } from './sistema.ts';
import type { Caja, Escritorio, OpcionesVentana, SucesoDelEquipo, Ventana } from './tipos.ts';
import { type Casa, type Marco, VentanaDeNavegador } from './ventana.ts';

export interface OpcionesEscritorio {
  datos: string;
  /** Donde quedó armado lo del escritorio (su guion y su extensión). */
  piezas: string;
  /** Sin nada en pantalla: fotos y pruebas. */
  sinVentana?: boolean;
  /** El navegador se cayó demasiadas veces: una frase para la persona y nada más que hacer. */
  alFallar(frase: string): void;
}

const MUERTES = 3;
const EN_UN_MINUTO = 60_000;
const espera = (ms: number) => new Promise(r => setTimeout(r, ms));

export function crearEscritorio(opciones: OpcionesEscritorio): Escritorio {
  const { datos, piezas, sinVentana = false } = opciones;
  const inicio = readFileSync(join(piezas, 'inicio.js'), 'utf8');
  const sucesos = new Map<SucesoDelEquipo, (() => void)[]>();
  const avisos = new Map<string, () => void>();
  let navegador: Navegador | null = null;
  let actual: VentanaDeNavegador | null = null;
  let marco: Marco | null = null;
  let extension: Promise<string> | null = null;
  let alConectar: ((m: Marco) => void) | null = null;
  let cerrando = false;
  let despierta = false;
  let muertes: number[] = [];

  const avisar = (suceso: SucesoDelEquipo) => {
    for (const f of sucesos.get(suceso) ?? []) f();
  };
  alDespertar(() => avisar('despertar'));
  alTerminarLaSesion(() => avisar('finDeSesion'));

  // — El navegador —

  function oir({ metodo, datos: d, sesion }: Suceso) {
    if (metodo === 'Target.attachedToTarget') conectado(d.sessionId, d.targetInfo);
    else if (metodo === 'Target.targetDestroyed') void objetivoCerrado(d.targetId);
    else if (sesion && sesion === marco?.sesion) actual?.suceso(metodo, d);
    else if (metodo === 'Runtime.bindingCalled' && d.name === 'avisoPicado')
      avisos.get(d.payload)?.();
  }

  function conectado(sesion: string, objetivo: { targetId: string; type: string; url: string }) {
    const { protocolo } = navegador!;
    if (objetivo.type !== 'page') return;
    if (marco) {
      // No hay más ventanas que la suya. Cerrarla mientras nace tumba al navegador: se espera tantito.
      const cerrarla = () => protocolo.pedir('Target.closeTarget', { targetId: objetivo.targetId });
      setTimeout(() => void cerrarla().catch(() => {}), 300);
      return;
    }
    marco = { protocolo, sesion, objetivo: objetivo.targetId };
    for (const [metodo, mas] of [
      ['Page.enable'],
      ['Runtime.enable'],
      ['Log.enable'],
      ['Inspector.enable'],
      ['Page.setLifecycleEventsEnabled', { enabled: true }],
    ] as const)
      void protocolo.pedir(metodo, mas, sesion).catch(() => {});
    void protocolo
      .pedir('Browser.grantPermissions', {
        origin: ORIGEN,
        permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite'],
      })
      .catch(() => {});
    alConectar?.(marco);
  }

  async function encenderNavegador(
    o: OpcionesVentana,
    lugar = actual?.ultimo ?? null,
  ): Promise<Marco> {
    const programa = buscarNavegador();
    if (!programa)
      throw new Error('Falta un navegador: instala Chromium, Chrome o Edge y vuelve a intentar.');
    const direccion = o.carpeta
      ? `data:text/html,${encodeURIComponent(`<body style="background:${o.fondo}">`)}`
      : conZoom(o);
    const medida = lugar ?? { ancho: o.ancho, alto: o.alto };
    // Un navegador que todavía se está cerrando no deja entrar a otro en su carpeta: se insiste un poco.
    for (let intento = 1; ; intento++) {
      marco = null;
      extension = null;
      const nuevo = encender({
        programa,
        perfil: join(datos, 'navegador'),
        direccion,
        sinVentana,
        ...medida,
      });
      navegador = nuevo;
      nuevo.protocolo.alSuceso(s => navegador === nuevo && oir(s));
      const conectada = new Promise<Marco>(listo => {
        alConectar = listo;
      });
      void nuevo.protocolo.pedir('Target.setDiscoverTargets', { discover: true }).catch(() => {});
      void nuevo.protocolo
        .pedir('Target.setAutoAttach', {
          autoAttach: true,
          waitForDebuggerOnStart: false,
          flatten: true,
        })
        .catch(() => {});
      const listo = await Promise.race([conectada, nuevo.acabado.then(() => null)]);
      alConectar = null;
      if (listo) {
        void nuevo.acabado.then(() => {
          if (navegador === nuevo) void murio();
        });
        if (despierta) mantenerDespierta(true);
        return listo;
      }
      if (intento === 10)
        throw new Error('No se pudo abrir la ventana de Varemo: el navegador no arrancó.');
      await espera(200);
    }
  }

  /** El navegador se acabó sin que nadie lo cerrara: la ventana vuelve a donde estaba. */
  async function murio() {
    navegador = null;
    marco = null;
    const ventana = actual;
    if (cerrando || !ventana || ventana.destruida) return;
    const ahora = Date.now();
    muertes = [...muertes.filter(m => ahora - m < EN_UN_MINUTO), ahora];
    if (muertes.length >= MUERTES) {
      opciones.alFallar(
        'La ventana de Varemo se cerró sola varias veces seguidas: reinicia la compu y vuelve a abrir Varemo.',
      );
      return;
    }
    try {
      await ventana.ocupar(await encenderNavegador(ventana.opciones));
    } catch (error) {
      opciones.alFallar((error as Error).message);
    }
  }

  /** La ventana se cerró: si fue sin preguntar y todavía hay algo que perder, se vuelve a abrir. */
  async function objetivoCerrado(id: string) {
    if (id !== marco?.objetivo) return;
    const ventana = actual;
    const anterior = navegador;
    marco = null;
    navegador = null;
    if (anterior) await anterior.cerrar();
    if (!ventana || cerrando) return;
    if (ventana.destruida || ventana.cerrandose || (await ventana.sePuedeCerrar())) ventana.acabo();
    else await ventana.ocupar(await encenderNavegador(ventana.opciones));
  }

  /** La extensión se carga cuando algo la necesita: el primer cuadro no la espera. */
  async function enExtension(expression: string): Promise<unknown> {
    const { protocolo } = navegador ?? {};
    if (!protocolo) throw new Error('No hay ventana.');
    extension ??= cargarExtension();
    const sesion = await extension;
    const { result, exceptionDetails } = await protocolo.pedir(
      'Runtime.evaluate',
      { expression, awaitPromise: true, returnByValue: true },
      sesion,
    );
    if (exceptionDetails)
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  async function cargarExtension(): Promise<string> {
    const { protocolo } = navegador!;
    const { id } = await protocolo.pedir('Extensions.loadUnpacked', {
      path: join(piezas, 'extension'),
    });
    for (let intento = 0; intento < 100; intento++) {
      const { targetInfos } = await protocolo.pedir('Target.getTargets');
      const fondo = targetInfos.find(
        (t: { type: string; url: string }) => t.type === 'service_worker' && t.url.includes(id),
      );
      if (fondo) {
        const { sessionId } = await protocolo.pedir('Target.attachToTarget', {
          targetId: fondo.targetId,
          flatten: true,
        });
        await protocolo.pedir('Runtime.enable', {}, sessionId);
        await protocolo.pedir('Runtime.addBinding', { name: 'avisoPicado' }, sessionId);
        return sessionId;
      }
      await espera(20);
    }
    throw new Error('El navegador no cargó la extensión del escritorio.');
  }

  // — Lo que ofrece —

  const casa: Casa = {
    extension: enExtension,
    inicio: (salida, entrada, guion) =>
      `(()=>{${inicio};const escritorio=inicio.iniciar(${JSON.stringify(salida)},${JSON.stringify(entrada)});${guion}})()`,
  };

  function mantenerDespierta(si: boolean) {
    despierta = si;
    if (navegador) void enExtension(`escritorio.despierta(${si})`).catch(() => {});
  }

  return {
    datos,
    portapapeles: portapapeles(() => actual),
    ...elegidores(sinVentana),
    abrirConSuPrograma,
    reabrirAlAcabar,
    mantenerDespierta,
    achicarFoto: (ruta, como) => achicarFoto(marco, ruta, como),

    async abrirVentana(o) {
      const relevada = o.releva as VentanaDeNavegador | undefined;
      const previo = relevada && !relevada.destruida ? relevada.soltar() : null;
      const donde = previo ?? (await encenderNavegador(o, null));
      const nueva = new VentanaDeNavegador(o, donde, casa);
      nueva.ultimo = relevada?.ultimo ?? null;
      actual = nueva;
      o.alNacer?.(nueva);
      await nueva.ocupar();
      return nueva;
    },

    async preguntar(caja: Caja) {
      if (!actual || actual.destruida) return caja.alCerrar;
      await actual.mostrar().catch(() => {});
      return actual.preguntar(caja);
    },

    async notificar({ titulo, texto, alPicar }) {
      const id = `varemo-${Date.now()}-${Math.random().toString(36).slice(2)}`;
      try {
        if (alPicar) avisos.set(id, alPicar);
        const datosDelAviso = [id, titulo, texto].map(d => JSON.stringify(d)).join(',');
        await enExtension(`escritorio.notificar(${datosDelAviso})`);
        return true;
      } catch {
        avisos.delete(id);
        return false;
      }
    },

    async areaDeTrabajo() {
      if (sinVentana || !actual || actual.destruida) return null;
      const [ancho, alto] = await actual
        .evaluar<[number, number]>('[screen.availWidth,screen.availHeight]')
        .catch(() => [0, 0]);
      return ancho && alto ? { ancho, alto } : null;
    },

    async segundosSinUso() {
      return Number(await enExtension('escritorio.segundosSinUso()').catch(() => 0));
    },

    al: (suceso, f) => void sucesos.set(suceso, [...(sucesos.get(suceso) ?? []), f]),

    async cerrar() {
      cerrando = true;
      await navegador?.cerrar();
    },
  } satisfies Escritorio;
}

function conZoom({ direccion, zoom = 1 }: OpcionesVentana): string {
  return zoom === 1
    ? direccion
    : `${direccion}${encodeURIComponent(`<style>:root{zoom:${zoom}}</style>`)}`;
}

export type { Ventana };
