// El escritorio de la aplicación: una ventana sobre un navegador de la familia Chromium que la compu
// ya tiene, y lo que un programa de escritorio pide del sistema.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { caidaDeLaPagina, caidaDelNavegador } from './caidas.ts';
import { decirSinVentana, elegidores } from './cajas.ts';
import { crearExtension, type Extension } from './extension.ts';
import { achicarFoto } from './fotos.ts';
import type { Fin } from './navegador/proceso.ts';
import { abrirNavegador, type Marco, type NavegadorVivo, sigueAbierta } from './navegador/vivo.ts';
import { portapapeles } from './portapapeles.ts';
import {
  abrirConSuPrograma,
  alApagarse,
  alDespertar,
  mostrarEnSuCarpeta,
  reabrirAlAcabar,
} from './sistema.ts';
import type { Caida, Escritorio, Lugar, OpcionesVentana, SucesoDelEquipo } from './tipos.ts';
import { type Casa, VentanaDeNavegador } from './ventana.ts';

export interface OpcionesEscritorio {
  datos: string;
  /** Donde quedó armado lo del escritorio (su guion y su extensión). */
  piezas: string;
  /** Sin nada en pantalla: fotos y pruebas. */
  sinVentana?: boolean;
  /** En una pantalla agrandada, la página mide lo mismo que en las demás: para fotos. */
  sinEscala?: boolean;
  /** Ya no puede haber ventana: una frase para la persona y nada más que hacer. */
  alFallar(frase: string): void;
}

const MUERTES = 3;
const EN_UN_MINUTO = 60_000;
/** Lo que se deja pasar antes de volver a encender la extensión que se cayó. */
const SE_REPONE = 5000;
const SE_CAE =
  'La ventana de Varemo se cerró sola varias veces seguidas: reinicia la compu y vuelve a abrir Varemo.';
const NO_ABRIO =
  'La ventana de Varemo se cayó mientras abría: abre Varemo otra vez. Si sigue igual, reinicia la compu.';

export function crearEscritorio(opciones: OpcionesEscritorio): Escritorio {
  const { datos, piezas, sinVentana = false, sinEscala = false, alFallar } = opciones;
  const inicio = readFileSync(join(piezas, 'inicio.js'), 'utf8');
  const sucesos = new Map<SucesoDelEquipo, (() => void)[]>();
  const avisos = new Map<string, () => void>();
  let navegador: NavegadorVivo | null = null;
  let extension: Extension | null = null;
  let actual: VentanaDeNavegador | null = null;
  let cerrando = false;
  let despierta = false;
  let sinNadie = false;
  let muertes: number[] = [];

  const caidas: ((caida: Caida) => void)[] = [];
  const avisarCaida = (caida: Caida) => {
    for (const f of caidas) f(caida);
  };

  const avisar = (suceso: SucesoDelEquipo) => {
    for (const f of sucesos.get(suceso) ?? []) f();
  };
  alDespertar(() => avisar('despertar'));
  // Mientras nadie lo espere (la prueba de humo, o apenas se abre), acaba como cualquier programa.
  alApagarse(() => (sucesos.has('apagado') ? avisar('apagado') : process.exit()));

  const casa: Casa = {
    sinVentana,
    async extension(expresion) {
      if (!extension) throw new Error('No hay ventana.');
      return extension.correr(expresion);
    },
    inicio: (salida, entrada, guion) =>
      `(()=>{${inicio};const escritorio=inicio.iniciar('${salida}','${entrada}');${guion}})()`,
  };

  /** Enciende el navegador donde estaba la ventana, o de la medida que pide. */
  async function encender(o: OpcionesVentana): Promise<Marco> {
    navegador = await abrirNavegador(
      {
        perfil: join(datos, 'navegador'),
        direccion: sinLetrero(o.carpeta ? hojaDeColor(o.fondo) : conZoom(o)),
        sinVentana,
        sinEscala,
        apariencia: { fondo: o.fondo, zoom: actual?.zoom ?? o.zoom ?? 1 },
        ...(actual?.ultimo ?? { ancho: o.ancho, alto: o.alto }),
      },
      {
        alSuceso: (metodo, d) => actual?.suceso(metodo, d),
        alCerrarse: () => void seCerro(),
        alMorir: fin => void seCayo(fin),
        alCaerse: (estado, salida) => avisarCaida(caidaDeLaPagina(estado, salida)),
      },
    );
    const { marco } = navegador;
    sinNadie = false;
    const oyentes = {
      avisoPicado: (id: string) => avisos.get(id)?.(),
      cambioElUso(hay: 'si' | 'no') {
        sinNadie = hay === 'no' && !sinVentana;
        if (!sinNadie) avisar('regreso');
      },
    };
    extension = crearExtension(marco.protocolo, join(piezas, 'extension'), oyentes, () => {
      // No se sabe si hay alguien hasta que vuelva a decirlo.
      sinNadie = false;
      if (despierta) setTimeout(() => mantenerDespierta(despierta), SE_REPONE).unref();
    });
    if (despierta) mantenerDespierta(true);
    return marco;
  }

  /** Si la ventana se cerró mientras la tomaban no es una falla: quien la vigila ya se encarga. */
  async function ocupar(ventana: VentanaDeNavegador, marco: Marco): Promise<void> {
    try {
      await ventana.ocupar(marco);
    } catch (error) {
      if (await sigueAbierta(marco)) throw new Error(NO_ABRIO, { cause: error });
    }
  }

  async function reabrir(ventana: VentanaDeNavegador): Promise<void> {
    try {
      await ocupar(ventana, await encender(ventana.opciones));
    } catch (error) {
      alFallar((error as Error).message);
    }
  }

  /** La ventana se cerró: si fue sin preguntar y hay algo que perder, vuelve para preguntarlo. */
  async function seCerro(): Promise<void> {
    const ventana = actual;
    if (!ventana || cerrando) return;
    const yaSabia = ventana.destruida || ventana.cerrandose;
    if (yaSabia || (!ventana.hayQuePreguntar() && (await ventana.sePuedeCerrar()))) {
      cerrarCaja();
      return ventana.acabo();
    }
    await reabrir(ventana);
    await ventana.quiereCerrarse();
  }

  /** El navegador se cayó: la ventana vuelve a donde estaba, si no es cosa de nunca acabar. */
  async function seCayo(fin: Fin): Promise<void> {
    if (cerrando || !actual || actual.destruida) return;
    avisarCaida(caidaDelNavegador(fin));
    const ahora = Date.now();
    muertes = [...muertes.filter(m => ahora - m < EN_UN_MINUTO), ahora];
    if (muertes.length >= MUERTES) alFallar(SE_CAE);
    else await reabrir(actual);
  }

  function mantenerDespierta(si: boolean) {
    despierta = si;
    void casa.extension(`escritorio.despierta(${si})`).catch(() => {});
  }

  const { cerrarCaja, ...cajas } = elegidores(sinVentana, datos);

  return {
    datos,
    portapapeles: portapapeles(() => actual),
    ...cajas,
    abrirConSuPrograma,
    mostrarEnSuCarpeta,
    reabrirAlAcabar,
    mantenerDespierta,
    achicarFoto: (ruta, como) => achicarFoto(navegador?.marco ?? null, ruta, como),

    async abrirVentana(o) {
      const relevada = o.releva as VentanaDeNavegador | undefined;
      const marco = relevada && !relevada.destruida ? relevada.soltar() : await encender(o);
      const nueva = new VentanaDeNavegador(o, marco, casa);
      nueva.ultimo = relevada?.ultimo ?? null;
      actual = nueva;
      o.alNacer?.(nueva);
      await ocupar(nueva, marco);
      return nueva;
    },

    async preguntar(caja) {
      if (!actual || actual.destruida) return caja.alCerrar;
      await actual.mostrar().catch(() => {});
      return actual.preguntar(caja);
    },

    decirSinVentana(frase) {
      if (!sinVentana) decirSinVentana(frase);
    },

    async notificar({ titulo, texto, alPicar }) {
      const id = `varemo-${avisos.size}-${Date.now()}`;
      avisos.set(id, alPicar ?? (() => {}));
      const dicho = [id, titulo, texto].map(t => JSON.stringify(t)).join(',');
      try {
        await casa.extension(`escritorio.notificar(${dicho})`);
        return true;
      } catch {
        avisos.delete(id);
        return false;
      }
    },

    async areaDeTrabajo() {
      if (sinVentana || !actual || actual.destruida) return null;
      const area = await actual
        .evaluar<Lugar>(
          '({x:screen.availLeft,y:screen.availTop,ancho:screen.availWidth,alto:screen.availHeight})',
        )
        .catch(() => null);
      return area?.ancho && area.alto ? area : null;
    },

    async segundosSinUso() {
      return Number(await casa.extension('escritorio.segundosSinUso()').catch(() => 0));
    },

    hayAlguien: () => !sinNadie,

    al: (suceso, f) => void sucesos.set(suceso, [...(sucesos.get(suceso) ?? []), f]),

    alCaerse: f => void caidas.push(f),

    async cerrar() {
      cerrando = true;
      cerrarCaja();
      await navegador?.cerrar();
    },
  };
}

/** Lo que se ve mientras llega la página: su color. */
const hojaDeColor = (fondo: string) =>
  `data:text/html,${encodeURIComponent(`<title>Varemo</title><body style="background:${fondo}">`)}`;

/** Mientras no llega su título, el navegador pone en la barra cómo empieza la dirección: empieza en blanco. */
const sinLetrero = (direccion: string) => direccion.replace(/^data:/, `data:${' '.repeat(200)}`);

const conZoom = ({ direccion, zoom = 1 }: OpcionesVentana) =>
  zoom === 1 ? direccion : direccion + encodeURIComponent(`<style>:root{zoom:${zoom}}</style>`);
