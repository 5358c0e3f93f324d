// Las auditorías de verdad. Todo baja cifrado, así se guarda, y se abre sólo para leerse; lo que sale, sale cifrado, y sin
// señal espera aquí.
import type { EncabezadoPieza, TipoDePieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import { esRegistro } from '../../app/cimientos/nucleo/comun/formas.ts';
import { quienLleva } from '../../app/distancia/copias/comun/nombres.ts';
import type {
  Archivos,
  ComoVaElPapel,
  Conteo,
  Lista,
  MiDecision,
  MisDecisiones,
  Origen,
  Salio,
  Vista,
} from '../copia/registros.ts';
import { claveDe } from '../copia/registros.ts';
import { esIphone, instalada } from '../marco/aparato.ts';
import { abrirPieza, cifrarPieza, enBytes, nombrePieza } from './cifrado.ts';
import * as guardado from './guardado.ts';
import { type Dicho, Negado, pedir, SinSenal } from './pedir.ts';
import { ordenado } from './python.ts';

const MANIFIESTO = 'manifiesto';
const RESUMEN = 'RESUMEN.json';
const CONFIRMAR = '/v1/decisiones/confirmar';
const SE_FUE =
  'Este celular ya no tiene acceso. Para volver a usarlo, empareja otra vez desde tu compu.';

/** La nube ya no lo deja entrar: aquí no se queda nada. */
export class SinAcceso extends Error {}

const texto = (bytes: Uint8Array) => new TextDecoder().decode(bytes);
const hex = (bytes: Uint8Array) =>
  Array.from(bytes, uno => uno.toString(16).padStart(2, '0')).join('');
const alAzar = () => hex(crypto.getRandomValues(new Uint8Array(16)));

interface Archivo {
  ruta: string;
  tipo: TipoDePieza;
  piezas: string[];
}

/** `alPerderlo`: qué se enseña cuando ya no entra. */
export function deLaNube(
  emparejado: guardado.Emparejado,
  alPerderlo: (frase: string) => void,
): Origen {
  const { acceso, llaves, yo } = emparejado;
  /** Lo que ya se abrió mientras la página está abierta. */
  const abiertas = new Map<string, Archivos>();
  const papeles = new Map<string, { id: string; llego?: ComoVaElPapel }>();

  async function hablar(metodo: 'GET' | 'POST', ruta: string, cuerpo?: Dicho): Promise<Dicho> {
    try {
      return await pedir(acceso, metodo, ruta, cuerpo);
    } catch (error) {
      if (!(error instanceof Negado) || error.codigo !== 401) throw error;
      await guardado.borrarTodo();
      alPerderlo(SE_FUE);
      throw new SinAcceso(SE_FUE);
    }
  }

  // ---- Las copias ----

  const encabezadoDe = (t: TipoDePieza, una: Vista, epoca: number): EncabezadoPieza => ({
    ...{ t, e: epoca, a: una.empresa, j: una.ejercicio, c: una.compu },
  });
  const epocaDe = (una: Vista) => Number((una as Vista & { epoca?: number }).epoca) || yo.epoca;

  /** De las que ya están aquí no se pide nada. */
  async function traer(una: Vista, nombres: readonly string[]): Promise<Map<string, string>> {
    const clave = claveDe(una);
    const hay = new Map<string, string>();
    const claveDeLa = (nombre: string) =>
      nombre === MANIFIESTO ? `${clave}/${una.version}` : `${clave}/${nombre}`;
    for (const nombre of nombres) {
      const suya = await guardado.leer('piezas', claveDeLa(nombre));
      if (suya) hay.set(nombre, suya.pieza);
    }
    let faltan = nombres.filter(nombre => !hay.has(nombre));
    while (faltan.length > 0) {
      const { compu, ejercicio, empresa, version } = una;
      const cual = { empresa, ejercicio, compu, version: Number(version), piezas: faltan };
      const { piezas } = await hablar('POST', '/v1/vistas/traer', cual);
      const llegaron = Object.entries(esRegistro(piezas) ? piezas : {}).filter(
        (par): par is [string, string] => faltan.includes(par[0]) && typeof par[1] === 'string',
      );
      // Mientras bajaba, su compu mandó otra.
      if (llegaron.length === 0) throw new SinSenal('Cambió mientras bajaba.');
      for (const [nombre, pieza] of llegaron) {
        hay.set(nombre, pieza);
        await guardado.poner('piezas', claveDeLa(nombre), { copia: clave, pieza });
      }
      faltan = faltan.filter(nombre => !hay.has(nombre));
    }
    return hay;
  }

  async function manifiestoDe(una: Vista): Promise<{ dicho: Dicho; archivos: Archivo[] }> {
    const pieza = (await traer(una, [MANIFIESTO])).get(MANIFIESTO)!;
    const espera = { ...encabezadoDe(MANIFIESTO, una, epocaDe(una)), v: Number(una.version) };
    const dicho = JSON.parse(texto(await abrirPieza(llaves.vista, pieza, espera)));
    const archivos = (Array.isArray(dicho.archivos) ? dicho.archivos : []) as Archivo[];
    return { dicho, archivos };
  }

  async function abrirArchivos(una: Vista, cuales: readonly Archivo[]): Promise<Archivos> {
    const nombres = [...new Set(cuales.flatMap(({ piezas }) => piezas))];
    const traidas = await traer(una, nombres);
    const pares = cuales.map(async ({ piezas, ruta, tipo }) => {
      const encabezado = encabezadoDe(tipo, una, epocaDe(una));
      const partes = piezas.map(async nombre => {
        const parte = await abrirPieza(llaves.vista, traidas.get(nombre)!, encabezado);
        // La que alguien cambió por otra no tiene su nombre.
        if ((await nombrePieza(llaves.vista, encabezado, parte)) !== nombre)
          throw new Error('no es la pieza que dice el manifiesto');
        return parte;
      });
      return [ruta, await new Blob(await Promise.all(partes)).text()] as const;
    });
    return Object.fromEntries(await Promise.all(pares));
  }

  const deVersion = (una: Vista) => `${claveDe(una)}/${una.version}`;

  async function archivosDe(una: Vista): Promise<Archivos> {
    const hay = abiertas.get(deVersion(una));
    if (hay) return hay;
    const { archivos } = await manifiestoDe(una);
    const suyos = await abrirArchivos(una, archivos);
    abiertas.set(deVersion(una), suyos);
    return suyos;
  }

  /** Con su resumen, que es lo que se cuenta de ella sin abrirla. */
  async function conResumen(una: Vista): Promise<Vista> {
    try {
      const { archivos, dicho } = await manifiestoDe(una);
      const suyos = await abrirArchivos(
        una,
        archivos.filter(({ ruta }) => ruta === RESUMEN),
      );
      const compu = esRegistro(dicho.compu) ? dicho.compu : {};
      const { compu_nombre: _, ...demas } = una;
      return {
        ...demas,
        ...(typeof dicho.empresa === 'string' && { nombre: dicho.empresa }),
        ...(typeof compu.nombre === 'string' && { compu_nombre: compu.nombre }),
        resumen: JSON.parse(suyos[RESUMEN] ?? '{}'),
      };
    } catch (error) {
      if (error instanceof SinAcceso) throw error;
      return { ...una, compu_nombre: '', error: 'Su copia todavía se está bajando.' };
    }
  }

  async function olvidarLasDeAntes(vistas: readonly Vista[]): Promise<void> {
    const siguen = new Set(vistas.map(claveDe));
    for (const clave of await guardado.claves('piezas'))
      if (!siguen.has(clave.split('/')[0]!)) await guardado.quitar('piezas', clave);
  }

  /** Las que no se han abierto también se leen sin señal. Una por una, y si la persona no cuida sus datos. */
  async function guardarParaDespues(vistas: readonly Vista[]): Promise<void> {
    const { connection } = navigator as { connection?: { saveData?: boolean } };
    if (connection?.saveData) return;
    for (const una of vistas.filter(({ error }) => !error)) {
      const { archivos } = await manifiestoDe(una);
      await traer(una, [...new Set(archivos.flatMap(({ piezas }) => piezas))]);
    }
  }

  async function guardada(): Promise<Lista | null> {
    const sabido = await guardado.leer('sabido', 'lista');
    if (!sabido || !('lista' in sabido)) return null;
    const vistas = await Promise.all(sabido.lista.vistas.map(conResumen));
    return { ...sabido.lista, vistas };
  }

  async function lista(): Promise<Lista> {
    try {
      const dicho = (await hablar('POST', '/v1/vistas', {})) as unknown as Lista & {
        yo?: Partial<typeof yo>;
      };
      if (esRegistro(dicho.yo)) Object.assign(yo, dicho.yo);
      const vistas = await Promise.all((dicho.vistas ?? []).map(conResumen));
      // El nombre de las que no han llegado va cifrado con una llave que aquí no está.
      const suya: Lista = { ...dicho, vistas, sin_copia: [] };
      await guardado.poner('sabido', 'lista', { lista: { ...suya, vistas: dicho.vistas } });
      await olvidarLasDeAntes(vistas);
      void guardarParaDespues(vistas).catch(() => {});
      return suya;
    } catch (error) {
      if (!(error instanceof SinSenal)) throw error;
      return { vistas: [], ...(await guardada()), sin_red: true };
    }
  }

  // ---- Lo que sale ----

  /** Con otra llave de las copias este celular ya no entra: no hay con qué cifrarlo otra vez. */
  async function mandarUno({ cuerpo, id, ruta }: guardado.PorMandar): Promise<Dicho> {
    const dicho = await hablar('POST', ruta, cuerpo);
    await guardado.quitar('porMandar', id);
    if (dicho.ok !== true)
      throw new Negado(409, 'Se cambió la llave de las copias: empareja otra vez.');
    return dicho;
  }

  async function mandar(uno: guardado.PorMandar): Promise<Salio> {
    // Primero queda aquí: si algo lo corta, sale después con la misma identidad y no cuenta dos veces.
    await guardado.poner('porMandar', uno.id, uno);
    try {
      const { en_linea } = await mandarUno(uno);
      return { ok: true, ...(typeof en_linea === 'boolean' && { en_linea }) };
    } catch (error) {
      if (error instanceof SinSenal) return { ok: true, sin_red: true };
      await guardado.quitar('porMandar', uno.id).catch(() => {});
      if (error instanceof Negado) return { error: error.message };
      throw error;
    }
  }

  async function mandarLoQueEspera(): Promise<void> {
    const esperan = (await guardado.todos('porMandar')).filter(({ error }) => !error);
    for (const uno of esperan.sort((a, b) => (a.cuando < b.cuando ? -1 : 1)))
      try {
        await mandarUno(uno);
      } catch (error) {
        if (!(error instanceof Negado)) throw error;
        if (uno.que) await guardado.poner('porMandar', uno.id, { ...uno, error: error.message });
        else await guardado.quitar('porMandar', uno.id);
      }
  }

  const cifrarDecision = (id: string, dicho: Dicho) =>
    cifrarPieza(llaves.decision, { t: 'decision', e: yo.epoca, d: id }, JSON.stringify(dicho));

  const huellaDe = async (dicho: Dicho) =>
    hex(new Uint8Array(await crypto.subtle.digest('SHA-256', enBytes(ordenado(dicho)))));

  async function firmada(id: string, dicho: Dicho): Promise<Dicho> {
    const [pieza, huella] = await Promise.all([cifrarDecision(id, dicho), huellaDe(dicho)]);
    return { id, epoca: yo.epoca, huella, pieza };
  }

  async function abrirDecision(t: TipoDePieza, una: Dicho, pieza: unknown): Promise<Dicho | null> {
    if (typeof pieza !== 'string') return null;
    const espera = { t, e: Number(una.epoca), d: String(una.id) };
    try {
      return JSON.parse(texto(await abrirPieza(llaves.decision, pieza, espera)));
    } catch {
      return null;
    }
  }

  async function comoMia(una: Dicho): Promise<MiDecision[]> {
    const dicha = await abrirDecision('decision', una, una.pieza);
    if (!dicha) return [];
    const resultado = await abrirDecision('resultado', una, una.resultado);
    const sabido = await guardado.leer('sabido', 'lista');
    const vistas = sabido && 'lista' in sabido ? sabido.lista.vistas : [];
    const suya = vistas.find(
      ({ compu, empresa }) => compu === una.compu && empresa === una.empresa,
    );
    const retirada = esRegistro(una.retirada) ? { fecha: String(una.retirada.fecha) } : null;
    return [
      {
        ...(dicha as unknown as MiDecision),
        ...{ id: String(una.id), decidida: String(una.llego), vence: String(una.vence) },
        ...{ estado: una.estado as MiDecision['estado'], en_linea: una.en_linea === true },
        ...{ resultado, retirada, contenido: dicha as unknown as MiDecision['contenido'] & object },
        quien: suya ? quienLleva({ persona: suya.persona ?? null }) : null,
      },
    ];
  }

  const porMandar = ({ cuando, error, id, que }: guardado.PorMandar): MiDecision[] => {
    const estado = error ? 'no_salio' : 'por_mandar';
    return que ? [{ ...que, id, decidida: cuando, estado, ...(error && { error }) }] : [];
  };

  async function mias(): Promise<MisDecisiones> {
    let sinRed = false;
    try {
      await mandarLoQueEspera();
      const { decisiones } = await hablar('GET', '/v1/decisiones');
      const crudas = Array.isArray(decisiones) ? decisiones.filter(esRegistro) : [];
      await guardado.poner('sabido', 'mias', { crudas });
    } catch (error) {
      if (!(error instanceof SinSenal)) throw error;
      sinRed = true;
    }
    const sabido = await guardado.leer('sabido', 'mias');
    const crudas = sabido && 'crudas' in sabido ? sabido.crudas : [];
    const llegaron = (await Promise.all(crudas.map(comoMia))).flat();
    const cola = await guardado.todos('porMandar');
    // La que ya se confirmó aquí y todavía no sale no se vuelve a ofrecer.
    const seConfirman = new Set(cola.map(({ cuerpo, ruta }) => ruta === CONFIRMAR && cuerpo.id));
    const sabidas = llegaron.map(
      (una): MiDecision => (seConfirman.has(una.id) ? { ...una, estado: 'por_mandar' } : una),
    );
    return { decisiones: [...cola.flatMap(porMandar), ...sabidas], sinRed };
  }

  return {
    ...{ yo, guardada, lista, mias, archivos: archivosDe },
    seAbrio({ compu, empresa }) {
      const cuando = new Date().toISOString();
      const cuerpo = { empresa, compu, cuando };
      return mandar({ id: alAzar(), ruta: '/v1/vistas/abierta', cuerpo, cuando });
    },
    async decidir(una, contenido) {
      const id = alAzar();
      const cuando = new Date().toISOString();
      const { compu, ejercicio, empresa } = una;
      const auditoria = una.resumen?.empresa ?? una.nombre ?? '';
      const dicho = { id, ...contenido, empresa, auditoria, ejercicio, compu, decidida: cuando };
      const que = { empresa, ejercicio, compu, de: yo.persona.id, borrador: false };
      const cuerpo = { ...que, ...(await firmada(id, dicho)) };
      const { objeto, titulo } = contenido;
      const deQue = { empresa, ejercicio, compu, auditoria, contenido, objeto, titulo };
      const decision = { ...deQue, tipo: contenido.tipo as MiDecision['tipo'] };
      return mandar({ id, ruta: '/v1/decisiones', cuerpo, cuando, que: decision });
    },
    async confirmar({ contenido, id }, razon) {
      const dicho = { ...contenido, ...(razon && { razon }) } as Dicho;
      const cuando = new Date().toISOString();
      const cuerpo = await firmada(id, dicho);
      return mandar({ id: `${id}-confirmada`, ruta: CONFIRMAR, cuerpo, cuando });
    },
    async retirar({ estado, id }) {
      try {
        await hablar('POST', '/v1/decisiones/retirar', { id, si_llego: estado === 'por_mandar' });
        await guardado.quitar('porMandar', id);
        return { ok: true };
      } catch (error) {
        if (error instanceof SinAcceso) throw error;
        return { error: (error as Error).message };
      }
    },
    async contar({ compu, ejercicio, empresa, nombre }: Vista, conteo: Conteo) {
      const id = alAzar();
      const encabezado = { t: 'conteo', e: yo.epoca, a: empresa, c: compu, d: id } as const;
      const pieza = await cifrarPieza(llaves.conteo, encabezado, JSON.stringify(conteo));
      const cuerpo = { id, empresa, compu, epoca: yo.epoca, pieza };
      const deQue = { empresa, compu, ejercicio, auditoria: nombre ?? '', objeto: { conteo: id } };
      const que = { ...deQue, tipo: 'contar' as MiDecision['tipo'], titulo: 'Lo que contaste' };
      return mandar({ id, ruta: '/v1/conteos', cuerpo, cuando: conteo.cuando, que });
    },
    yaLlego: (una, papel) => papeles.get(`${claveDe(una)}/${papel}`)?.llego !== undefined,
    async papel(una, papel) {
      const clave = `${claveDe(una)}/${papel}`;
      const suyo = papeles.get(clave) ?? { id: alAzar() };
      if (suyo.llego) return suyo.llego;
      const { compu, ejercicio, empresa } = una;
      const cual = { id: suyo.id, empresa, compu, papel, ejercicio, pdf: true };
      if (!papeles.has(clave)) await hablar('POST', '/v1/papeles', cual);
      papeles.set(clave, suyo);
      const va = await hablar('POST', '/v1/papeles/como-va', { id: suyo.id });
      if (va.estado !== 'contestado') return { estado: 'pedido', en_linea: va.en_linea === true };
      const llego = await elQueLlego(suyo.id, va);
      if (llego.estado === 'listo') suyo.llego = llego;
      else papeles.delete(clave);
      return llego;
    },
    async avisos() {
      const puede = 'PushManager' in window && 'Notification' in window;
      if (!puede) return esIphone() && !instalada() ? 'instalar' : 'no_hay';
      // Los que se apagaron en la configuración del celular no están prendidos, diga lo que diga la nube.
      const hay = await (await navigator.serviceWorker.ready).pushManager.getSubscription();
      return hay && Notification.permission === 'granted' ? 'prendidos' : 'apagados';
    },
    async cambiarAvisos(prender) {
      try {
        const { pushManager } = await navigator.serviceWorker.ready;
        if (!prender) {
          await hablar('POST', '/v1/celulares/avisos', { direccion: null });
          await (await pushManager.getSubscription())?.unsubscribe();
          return { ok: true };
        }
        if ((await Notification.requestPermission()) !== 'granted')
          return { error: 'Tu celular no los deja: se permiten en su configuración.' };
        const { llave } = await hablar('GET', '/v1/celulares/avisos');
        const suyos = await pushManager.subscribe({
          ...{ userVisibleOnly: true, applicationServerKey: String(llave) },
        });
        await hablar('POST', '/v1/celulares/avisos', { direccion: suyos.endpoint });
        return { ok: true };
      } catch (error) {
        if (error instanceof SinAcceso) throw error;
        const suya = error instanceof SinSenal || error instanceof Negado;
        return {
          error: suya ? error.message : 'Tu celular no los pudo prender; intenta otra vez.',
        };
      }
    },
    async quitar() {
      try {
        await hablar('POST', '/v1/celulares/quitar', { id: emparejado.id });
      } catch (error) {
        if (error instanceof SinSenal)
          return { error: 'Sin señal: inténtalo cuando vuelva, o quítalo desde tu compu.' };
        if (!(error instanceof SinAcceso)) return { error: (error as Error).message };
      }
      await guardado.borrarTodo();
      return { ok: true };
    },
  };

  async function elQueLlego(id: string, va: Dicho): Promise<ComoVaElPapel> {
    const epoca = Number(va.epoca);
    const espera = { e: epoca, d: id, c: String(va.compu) };
    const abrir = (t: TipoDePieza, pieza: unknown, mas = {}) =>
      abrirPieza(llaves.vista, String(pieza), { t, ...espera, ...mas });
    const dicho = JSON.parse(texto(await abrir('resultado', va.pieza)));
    if (dicho.estado !== 'listo') return { estado: 'no_esta', razon: String(dicho.razon) };
    const una = async (n: number) => {
      const { pieza } = await hablar('POST', '/v1/papeles/como-va', { id, pieza: n });
      return abrir('papel', pieza, { n });
    };
    const varias = (desde: number, cuantas: number) =>
      Promise.all(Array.from({ length: cuantas }, (_, i) => una(desde + i)));
    const partes = Number(dicho.partes) || 0;
    const [pdf, paginas] = await Promise.all([
      varias(0, partes),
      varias(partes, Number(dicho.paginas) || 0),
    ]);
    const comoImagen = (bytes: Uint8Array<ArrayBuffer>) =>
      new Blob([bytes], { type: 'image/jpeg' });
    return {
      ...{ estado: 'listo', archivo: String(dicho.archivo), huella: String(dicho.huella) },
      pdf: new Blob(pdf, { type: 'application/pdf' }),
      ...{ paginas: paginas.map(comoImagen), total: Number(dicho.total) || paginas.length },
    };
  }
}
