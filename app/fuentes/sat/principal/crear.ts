// Bajar del SAT los comprobantes del cliente con su e.firma. De sus dos archivos sólo se recuerda dónde
// están, y sólo hasta salir; la contraseña va directo al programa y no se queda en ningún lado.
import { basename, join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import type { SigueAuditorias } from '../../../cimientos/nucleo/principal/tema.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { carpetaDe, partesDe, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import {
  leerAvance,
  leerEmpresa,
  leerFin,
  leerLista69b,
  leerPaso,
  leerPruebas,
} from '../comun/leer.ts';
import { sat as tabla } from '../comun/puente.ts';
import type { Empresa, Fin, Que, SatState } from '../comun/registros.ts';

type Piezas = Pick<Base, 'conocida' | 'estado' | 'programa'> & {
  registro: Pick<Base['registro'], 'leerAlta'>;
  escritorio: Pick<Base['escritorio'], 'elegirArchivos'>;
  puerta: Pick<Puerta, 'leerJson' | 'escribir'>;
  /** Las copias de sus carpetas, que se hacen una vez al día, quedan como hoy están ellas. */
  traerLoNuevo: (trabajo: string, revisar: boolean) => Promise<unknown>;
};

interface EFirma {
  cer?: string;
  key?: string;
  empresa?: Empresa | null;
  /** Por qué no se sabe de quién es el certificado. */
  porQue?: string;
}

const ARCHIVOS = {
  cer: ['Elige el certificado de la e.firma del cliente (.cer)', 'Certificado'],
  key: ['Elige la llave privada de la e.firma del cliente (.key)', 'Llave privada'],
} as const;
const SIN_EMPRESA =
  'Ese archivo no es el certificado (.cer) de una e.firma, o no se pudo leer: elígelo otra vez.';
const SIN_APARTAR = 'No se pudo quitar lo que se bajó: vuelve a intentarlo.';
const FALTA = 'Falta elegir la e.firma o escribir su contraseña.';
const SIN_COMPARAR = 'No se pudo comparar con las facturas del cliente: vuelve a intentarlo.';
const SIN_REVISAR = 'No se pudo revisar contra la lista del 69-B: vuelve a intentarlo.';
const OCUPADO = 'Ya se está bajando del SAT: espera a que termine o detenlo.';

export function crearSat({ conocida, escritorio, estado, programa, puerta, ...piezas }: Piezas) {
  const { registro, traerLoNuevo } = piezas;
  const firmas = new Map<string, EFirma>();
  const revisando = new Map<string, Promise<unknown>>();
  let corre: { trabajo: Trabajo; que: Que } | null = null;
  /** Cómo acabó la última de cada una: también lo lee quien entonces veía otra. */
  const acabaron = new Map<string, Fin>();

  const correr = (trabajo: string, nombre: string, que: string, ...mas: string[]) =>
    programa(nombre, [que, '--trabajo', trabajo, ...mas, '--json'], { cwd: trabajo });

  const enQueVa = (trabajo: string) => correr(trabajo, 'sat.py', 'estado');

  async function leer(trabajo: string, va = enQueVa(trabajo)): Promise<SatState> {
    const registro = (nombre: string) =>
      puerta.leerJson(join(trabajo, '_control', nombre)).catch(() => null);
    const [dicho, pruebas, lista] = await Promise.all([
      va,
      registro('sat_pruebas.json'),
      registro('lista69b.json'),
    ]);
    const avance = leerAvance(dicho.codigo === 0 ? ultimoJson(dicho.salida) : null);
    const suya = corre?.trabajo === enSuAno(trabajo) ? corre : null;
    const { cer, key, empresa = null } = firmas.get(trabajo) ?? {};
    return {
      trabajo: enSuAno(trabajo),
      estado: avance,
      pruebas: leerPruebas(pruebas, avance.ejercicio),
      lista69b: leerLista69b(lista, avance.ejercicio),
      corriendo: suya !== null,
      que: suya?.que ?? null,
      cer: cer ? basename(cer) : null,
      key: key ? basename(key) : null,
      empresa,
      fin: acabaron.get(enSuAno(trabajo)) ?? null,
    };
  }

  /** Contesta por qué no se pudo; lo que se halló antes se queda. */
  async function comparar(trabajo: string): Promise<string | null> {
    const { codigo, salida } = await correr(trabajo, 'sat.py', 'pruebas');
    return codigo === 0 ? null : porQueNo(salida, SIN_COMPARAR);
  }

  /** Dos a la vez anotarían el mismo pendiente dos veces. */
  function revisarLista(trabajo: string) {
    const suya = enSuAno(trabajo);
    const va = correr(trabajo, 'lista69b.py', 'cruzar', '--bajar').finally(() =>
      revisando.delete(suya),
    );
    revisando.set(suya, va);
    return va;
  }

  async function bajar(
    trabajo: string,
    que: Que,
    { cer, key, rfc }: { cer: string; key: string; rfc: string },
    secreto: string,
  ) {
    const args = [que, '--trabajo', trabajo, '--cer', cer, '--key', key, '--rfc', rfc, '--json'];
    if (que === 'xml') args.push('--de-las-pruebas');
    const { salida } = await programa('sat.py', args, {
      cwd: trabajo,
      entrada: JSON.stringify({ contrasena_b64: Buffer.from(secreto).toString('base64') }),
      alRenglon(renglon) {
        const paso = renglon.startsWith('{') && leerPaso(JSON.parse(renglon));
        if (paso) avisar(estado, tabla.alSatAvance, { trabajo: enSuAno(trabajo), ...paso });
      },
    });
    const dicho = ultimoJson(salida);
    const fin = leerFin(dicho);
    // El que no llegó a correr dice por qué: su carpeta no está, o a la compu le falta algo.
    if (!dicho) fin.que_hacer = porQueNo(salida, fin.que_hacer ?? '');
    // También con las facturas que llegaron: las que ya están no se vuelven a ofrecer.
    // Y lo que sí llegó, aunque el SAT haya entregado de menos: de lo que falta no se acusa a nadie.
    const seCompara = que === 'xml' || fin.terminado || fin.incompleto;
    const falla = seCompara ? await comparar(trabajo) : null;
    if (falla) fin.sin_comparar = falla;
    if (que === 'bajar' && fin.terminado) {
      // La que ya se pedía pudo empezar sin lo último que llegó.
      await revisando.get(enSuAno(trabajo));
      await revisarLista(trabajo);
    }
    corre = null;
    acabaron.set(enSuAno(trabajo), fin);
    avisar(estado, tabla.alSatFin, { ...(await leer(trabajo)), fin });
  }

  /** Se detiene donde se empezó: hay que saber dónde. */
  async function ocupado({ trabajo }: { trabajo: Trabajo }): Promise<string> {
    const { carpeta, ejercicio } = partesDe(trabajo);
    const alta = await registro.leerAlta(carpeta).catch(() => null);
    const deCual = ejercicio ? ` de ${ejercicio}` : '';
    return `${OCUPADO} Es lo de “${alta?.empresa || basename(carpeta)}”${deCual}.`;
  }

  async function detener(): Promise<boolean> {
    if (!corre) return false;
    return puerta.escribir(join(carpetaDe(corre.trabajo), '_control', 'sat.detener'), '').then(
      () => true,
      () => false,
    );
  }

  const respuestas: Respuestas<typeof tabla> = {
    async satEstado(trabajo) {
      const va = enQueVa(trabajo);
      // Sin respuesta no se sabe si ya se bajó.
      return (await va).codigo === 0 ? leer(trabajo, va) : null;
    },

    async satElegir(cual, trabajo) {
      if (!Object.hasOwn(ARCHIVOS, cual)) return null;
      const [titulo, tipo] = ARCHIVOS[cual];
      const [ruta] = await escritorio.elegirArchivos({
        titulo,
        boton: 'Elegir',
        tipos: { nombre: tipo, extensiones: [cual] },
      });
      if (!ruta) return null;
      const nombre = basename(ruta);
      if (cual === 'key') {
        firmas.set(trabajo, { ...firmas.get(trabajo), key: ruta });
        return { nombre };
      }
      const { codigo, salida } = await programa('sat.py', ['empresa', '--cer', ruta, '--json'], {
        cwd: trabajo,
      });
      const empresa = codigo === 0 ? leerEmpresa(ultimoJson(salida)) : null;
      const porQue = porQueNo(codigo === 0 ? '' : salida, SIN_EMPRESA);
      firmas.set(trabajo, { ...firmas.get(trabajo), cer: ruta, empresa, porQue });
      return { nombre, empresa, ...(!empresa && { error: porQue }) };
    },

    async satBajar(pedido) {
      const { trabajo, contrasena } = pedido;
      const { cer, key, empresa, porQue } = (conocida(trabajo) && firmas.get(trabajo)) || {};
      if (!cer || !key || typeof contrasena !== 'string' || !contrasena)
        return { ok: false, error: FALTA };
      if (!empresa) return { ok: false, error: porQue ?? SIN_EMPRESA };
      if (empresa.rfc !== pedido.rfc) return { ok: false, error: SIN_EMPRESA };
      if (corre) return { ok: false, error: await ocupado(corre) };
      corre = { trabajo: enSuAno(trabajo), que: pedido.xml === true ? 'xml' : 'bajar' };
      acabaron.delete(corre.trabajo);
      void bajar(trabajo, corre.que, { cer, key, rfc: empresa.rfc }, contrasena);
      return { ok: true, corriendo: true };
    },

    satDetener: async trabajo => ({ ok: corre?.trabajo === enSuAno(trabajo) && (await detener()) }),

    async satApartar(trabajo) {
      if (corre?.trabajo === enSuAno(trabajo)) return { error: await ocupado(corre) };
      // La búsqueda que ya empezó anotaría a sus proveedores después de quitados.
      await revisando.get(enSuAno(trabajo));
      const { codigo, salida } = await correr(trabajo, 'sat.py', 'apartar');
      const dicho = ultimoJson(salida);
      if (codigo !== 0 || !esRegistro(dicho)) return { error: porQueNo(salida, SIN_APARTAR) };
      acabaron.delete(enSuAno(trabajo));
      const [pendientes, papeles] = [textos(dicho.pendientes).length, textos(dicho.papeles)];
      return { estado: await leer(trabajo), pendientes, papeles };
    },

    async satComparar(trabajo) {
      // Si no se pudo, la comparación dice que a la copia le falta.
      await traerLoNuevo(trabajo, false).catch(() => null);
      const error = await comparar(trabajo);
      if (error) return { error };
      acabaron.delete(enSuAno(trabajo));
      return leer(trabajo);
    },

    async satLista69b(trabajo) {
      if (revisando.has(enSuAno(trabajo))) return leer(trabajo);
      const { codigo, salida } = await revisarLista(trabajo);
      return codigo === 0 ? leer(trabajo) : { error: porQueNo(salida, SIN_REVISAR) };
    },
  };

  return {
    respuestas,
    /** Mientras baja, la compu no se duerme y salir se pregunta. */
    trabajo: () => ({ sat: corre !== null }),
    detener,
    /** Dura horas, y nadie más baja mientras: la que se quitó de la lista ya no tendría dónde detenerse. */
    sigue: {
      cerrada: (trabajo, quitada) =>
        quitada && corre && carpetaDe(corre.trabajo) === trabajo && detener(),
    } satisfies SigueAuditorias,
  };
}
