// Lo que se decide, camino a la compu que lleva cada auditoría. También lo que espera aquí está cifrado: se abre para verse.
import type { TipoDePieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import { esRegistro, registros } from '../../app/cimientos/nucleo/comun/formas.ts';
import { aQuienPone } from '../../app/distancia/decisiones/comun/pone.ts';
import {
  type Contenido,
  type Lista,
  type MiDecision,
  type Origen,
  quienLaLleva,
} from '../copia/registros.ts';
import { ahoraEnTexto } from '../marco/reloj.ts';
import { abrirPieza, cifrarPieza, enBytes, enHex, enLetra } from './cifrado.ts';
import { type Emparejado, leer, type PorMandar, ponerSiCabe } from './guardado.ts';
import { CONTEOS, type Hablar } from './hablar.ts';
import { type Dicho, SinSenal } from './pedir.ts';
import { ordenado } from './python.ts';
import { RETIRAR, type Salida } from './salida.ts';

const RUTA = '/v1/decisiones';
const CONFIRMAR = `${RUTA}/confirmar`;
const confirmada = (id: string) => `${id}-confirmada`;
const porRetirar = (id: string) => `${id}-retirada`;

interface Piezas {
  conteos: { queDice(uno: PorMandar): Promise<string> };
  hablar: Hablar;
  salida: Salida;
  /** Para saber quién lleva cada una. */
  laUltima: () => Promise<Lista | null>;
}

export function crearDecisiones(
  { llaves, yo }: Emparejado,
  { conteos, hablar, laUltima, salida }: Piezas,
): Pick<Origen, 'mias' | 'miasGuardadas' | 'decidir' | 'confirmar' | 'retirar'> {
  /** Cifrada, y con la huella con que la nube dice después quién la mandó. */
  async function firmada(id: string, dicho: Dicho): Promise<Dicho> {
    const encabezado = { t: 'decision', e: yo.epoca, d: id } as const;
    const pieza = await cifrarPieza(llaves.decision, encabezado, JSON.stringify(dicho));
    const suma = await crypto.subtle.digest('SHA-256', enBytes(ordenado(dicho)));
    return { id, epoca: yo.epoca, huella: enHex(new Uint8Array(suma)), pieza };
  }

  async function abrir(t: TipoDePieza, una: Dicho, pieza: unknown): Promise<Dicho | null> {
    const espera = { t, e: Number(una.epoca), d: String(una.id) };
    try {
      return JSON.parse(enLetra(await abrirPieza(llaves.decision, String(pieza), espera)));
    } catch {
      return null;
    }
  }

  /** Lo que decía, con en qué va. */
  const comoMia = (dicha: Dicho, va: Partial<MiDecision>): MiDecision => ({
    ...(dicha as unknown as MiDecision),
    ...va,
    contenido: dicha as unknown as Contenido,
  });

  async function queEspera(uno: PorMandar): Promise<MiDecision[]> {
    const { cuando: decidida, cuerpo, error, id, retirada, ruta } = uno;
    const estado = retirada ? 'por_retirar' : error ? 'no_salio' : 'por_mandar';
    const va = { id, decidida, estado } as const;
    if (ruta === CONTEOS) {
      const titulo = (await conteos.queDice(uno)) || 'Lo que contaste';
      const que = { titulo, tipo: 'contar' as MiDecision['tipo'], conteo: true } as const;
      const de = { empresa: String(cuerpo.empresa), compu: String(cuerpo.compu) };
      return [{ ...que, ...de, ...va, objeto: { conteo: id }, ...(error && { error }) }];
    }
    const dicha = ruta === RUTA ? await abrir('decision', cuerpo, cuerpo.pieza) : null;
    return dicha ? [comoMia(dicha, { ...va, ...(error && { error }) })] : [];
  }

  async function queLlego(una: Dicho, lista: Lista | null): Promise<MiDecision[]> {
    const dicha = await abrir('decision', una, una.pieza);
    if (!dicha) return [];
    const suya = lista?.vistas.find(
      ({ compu, empresa }) => compu === una.compu && empresa === una.empresa,
    );
    const { retirada } = una;
    const { en_linea, estado, id, llego, vence } = una as Record<string, never>;
    return [
      comoMia(dicha, {
        id,
        estado,
        vence,
        en_linea,
        sin_acceso: una.sin_acceso === true,
        decidida: llego,
        resultado: await abrir('resultado', una, una.resultado),
        // Su razón va cifrada con una llave que aquí no está.
        retirada: esRegistro(retirada) ? { fecha: String(retirada.fecha) } : null,
        quien: suya?.persona ? quienLaLleva(suya, yo) : null,
      }),
    ];
  }

  /** Lo que dijo la nube, hoy o la última vez, con lo que todavía espera aquí. */
  async function juntar(deHoy: Dicho[] | null): Promise<MiDecision[]> {
    const [sabido, lista, esperan] = await Promise.all([
      leer('sabido', 'mias'),
      laUltima(),
      salida.esperan(),
    ] as const);
    const crudas = deHoy ?? (sabido && 'crudas' in sabido ? sabido.crudas : []);
    const llegaron = (await Promise.all(crudas.map(una => queLlego(una, lista)))).flat();
    const confirmadas = new Map(
      esperan.flatMap(uno =>
        uno.ruta === CONFIRMAR ? [[String(uno.cuerpo.id), uno] as const] : [],
      ),
    );
    const retiradas = new Map(
      esperan.flatMap(uno => (uno.ruta === RETIRAR ? [[String(uno.cuerpo.id), uno] as const] : [])),
    );
    // La que ya se confirmó aquí y todavía no sale no se vuelve a ofrecer; si la nube no la aceptó, va como ella diga.
    const sabidas = llegaron.map((una): MiDecision => {
      const retirada = retiradas.get(una.id);
      if (retirada?.error) return { ...una, no_se_retiro: true };
      if (retirada) return { ...una, estado: 'por_retirar' };
      const suya = confirmadas.get(una.id);
      if (!suya || una.estado !== 'por_confirmar') return una;
      return suya.error
        ? { ...una, error: suya.error }
        : { ...una, estado: 'por_mandar', decidida: suya.cuando };
    });
    // De lo que ya no se pudo retirar se dice mientras la nube cuenta de eso. Lo guardado puede ser de antes de decidirlo.
    for (const [id, { error, id: suya }] of retiradas)
      if (deHoy && error && !llegaron.some(una => una.id === id)) await salida.olvidar(suya);
    const aqui = (await Promise.all(esperan.map(queEspera))).flat();
    return [...aqui, ...sabidas];
  }

  return {
    miasGuardadas: async () => ({ decisiones: await juntar(null) }),
    async mias() {
      let deHoy: Dicho[] | null = null;
      try {
        await salida.mandarLoQueEspera();
        const { decisiones } = await hablar('GET', RUTA);
        deHoy = registros(decisiones);
        await ponerSiCabe('sabido', 'mias', { crudas: deHoy });
      } catch (error) {
        if (!(error instanceof SinSenal)) throw error;
      }
      return { decisiones: await juntar(deHoy), sinRed: deHoy === null };
    },
    async decidir({ compu, ejercicio, empresa, nombre, resumen }, contenido, id) {
      const cuando = ahoraEnTexto();
      const auditoria = resumen?.empresa ?? nombre ?? '';
      const dicho = { id, ...contenido, empresa, auditoria, ejercicio, compu, decidida: cuando };
      const pone = aQuienPone(contenido.tipo, contenido.objeto);
      const que = { empresa, ejercicio, compu, de: yo.persona.id, borrador: false, pone };
      // La hora de aquí cuenta si tuvo que esperar a la señal; si no, la de la nube: a este reloj lo pueden mover.
      const [espera, sale] = await Promise.all(
        [cuando, ''].map(async hora => ({ ...que, ...(await firmada(id, { ...dicho, hora })) })),
      );
      const suya = { id, ruta: RUTA, cuando };
      return salida.mandar({ ...suya, cuerpo: espera! }, { ...suya, cuerpo: sale! });
    },
    async confirmar({ contenido, id }, razon) {
      const cuerpo = await firmada(id, { ...contenido, ...(razon && { razon }) });
      const cuando = ahoraEnTexto();
      return salida.mandar({ id: confirmada(id), ruta: CONFIRMAR, cuerpo, cuando });
    },
    async retirar({ estado, id }) {
      // Desde ahora no sale, haya señal o no: la que no había llegado ya no llega.
      await salida.olvidar(confirmada(id));
      await salida.detener(id);
      const cuerpo = { id, si_llego: estado === 'por_mandar' };
      const retirada = { id: porRetirar(id), ruta: RETIRAR, cuerpo, cuando: ahoraEnTexto() };
      const dicho = await salida.mandar(retirada);
      // Ya no se pudo: en qué quedó lo dice la nube.
      if ('error' in dicho) await salida.olvidar(id);
      return dicho;
    },
  };
}
