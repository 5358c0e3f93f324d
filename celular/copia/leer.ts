// Una copia ya abierta, leída con las mismas reglas que el panel de la aplicación.
import { contadoDesdeHoy, paraVer as verFechas } from '../../app/agenda/fechas/comun/ver.ts';
import { comoBloque } from '../../app/agenda/semana/comun/leer.ts';
import type { PorDecidir } from '../../app/agenda/semana/comun/registros.ts';
import { paraVer as verVisitas } from '../../app/agenda/visitas/comun/ver.ts';
import { type PorQue, puede } from '../../app/cimientos/nube/comun/derechos.ts';
import { soloLaMira } from '../../app/cimientos/nube/comun/en_su_copia.ts';
import { seTrabaja } from '../../app/cimientos/nucleo/comun/altas.ts';
import { esRegistro, registros, textos } from '../../app/cimientos/nucleo/comun/formas.ts';
import { type Avance, llavePapel, type Papel } from '../../app/cimientos/panel/comun/avance.ts';
import { comoVa } from '../../app/cimientos/panel/comun/estados.ts';
import { leerVisitas } from '../../app/cimientos/panel/comun/visitas.ts';
import type { LibrosQueFaltan } from '../../app/cimientos/texto/comun/citas.ts';
import { conMayuscula } from '../../app/cimientos/texto/comun/fecha.ts';
import { sinAcentos } from '../../app/cimientos/texto/comun/orden.ts';
import { tituloDeNota, vaParaElAsistente } from '../../app/distancia/mirar/comun/notas.ts';
import { porDecidir } from '../../app/distancia/mirar/comun/por_decidir.ts';
import type { SinEntrar } from '../../app/dudas/correcciones/comun/panel.ts';
import {
  leerInsistidas,
  leerRespuestas,
  pendientesDelEjercicio,
} from '../../app/dudas/pendientes/comun/leer.ts';
import { loQueDiriaLaFicha } from '../../app/equipo/entre_compus/comun/palabras.ts';
import { SE_CONCLUYE } from '../../app/firma/antes/comun/ver.ts';
import { loQueEspera } from '../../app/firma/calidad/comun/espera.ts';
import { revisaSuCalidad } from '../../app/firma/calidad/comun/palabras.ts';
import { calidadParaVer } from '../../app/firma/calidad/comun/ver.ts';
import { cierreParaVer } from '../../app/firma/cierre/comun/ver.ts';
import { todas } from '../../app/papeles/mejoras/comun/leer.ts';
import { ahora } from '../marco/reloj.ts';
import { type Archivos, quienLaLleva, type Vista, type Yo } from './registros.ts';

type Dicho = Record<string, unknown>;
const registro = (valor: unknown): Dicho => (esRegistro(valor) ? valor : {});
const texto = (valor: unknown): string => (typeof valor === 'string' ? valor : '');

/** Lo que falta o viene dañado cuenta como que no viene. */
function json(archivos: Archivos, ruta: string): unknown {
  try {
    return JSON.parse(archivos[ruta] ?? 'null');
  } catch {
    return null;
  }
}

export interface Entrega {
  id: string;
  archivo: string;
  papel: string;
  rubro: string;
  huella: string;
  /** Su ruta en la copia, si se lee aquí mismo. */
  nota: string | null;
}

export interface Pregunta {
  id: string;
  tipo: string;
  titulo: string;
  pregunta: string;
  recomendacion: string | null;
  /** Con “Así” queda anotado lo que recomienda. */
  seAnota: boolean;
  /** Por qué se pregunta, y la norma en que se apoya. */
  evidencia: string;
  fundamento: string;
  /** La huella de lo que se lee de ella. */
  leido: string;
}

export interface Toma {
  id: string;
  tipo: 'inventario' | 'arqueo';
  titulo: string;
  total: number;
  contados: number;
  piso: { pide: number; agregados: number; porque: string };
  renglones: {
    n: number;
    codigo: string;
    descripcion: string;
    ubicacion: string;
    unidad: string;
    porque: string;
    contado: boolean;
    /** Lo que contó el cliente, si quien armó la lista quiso enseñarlo. */
    cliente: string;
  }[];
}

export interface Nota {
  ruta: string;
  titulo: string;
}

/** Como qué decide aquí; la nube y la compu que la lleva lo vuelven a revisar. */
export function papelEn(
  { rol = 'socio', titular }: Yo,
  { porque, quitada }: Vista,
): 'socio' | 'encargado' | null {
  // A esa compu ya no le llega nada.
  if (quitada) return null;
  if (rol === 'socio') return soloLaMira(porque) && !titular ? null : 'socio';
  return porque === 'encargado' ? 'encargado' : null;
}

/** El encargado que la lleva, o es de su equipo, cuenta en el almacén aunque lo demás lo decida en su compu. */
function cuentaEn(yo: Yo, vista: Vista): boolean {
  if (papelEn(yo, vista) !== null) return true;
  if (yo.rol !== 'encargado' || vista.quitada) return false;
  const porque = vista.porque === 'papel' ? 'reparto' : vista.porque;
  const quien = { rol: yo.rol, titular: false };
  return puede('contar_desde_el_celular', quien, [porque as PorQue]);
}

function tomasDe(dicho: unknown): Toma[] {
  return registros(registro(dicho).tomas).flatMap(una => {
    const { tipo } = una;
    if (tipo !== 'inventario' && tipo !== 'arqueo') return [];
    const renglones = registros(una.renglones).map(uno => ({
      n: Number(uno.n),
      codigo: texto(uno.codigo),
      descripcion: texto(uno.descripcion),
      ubicacion: texto(uno.ubicacion),
      unidad: texto(uno.unidad),
      porque: texto(uno.porque),
      contado: uno.contado === true,
      cliente: String(uno.cliente ?? ''),
    }));
    const piso = registro(una.piso);
    return [
      {
        id: texto(una.id),
        tipo,
        renglones,
        titulo: texto(una.titulo) || (tipo === 'arqueo' ? 'Arqueo de caja' : 'Toma física'),
        total: tipo === 'arqueo' ? 1 : Number(una.total) || renglones.length,
        contados:
          tipo === 'arqueo'
            ? Number(una.contado === true)
            : Number(una.contados) || renglones.filter(({ contado }) => contado).length,
        piso: {
          pide: Number(piso.pide) || 0,
          agregados: Number(piso.agregados) || 0,
          porque: texto(piso.porque),
        },
      },
    ];
  });
}

const notasDe = (archivos: Archivos): Nota[] =>
  Object.keys(archivos)
    .filter(ruta => /\.(?:md|markdown)$/i.test(ruta) && !vaParaElAsistente(ruta))
    .map(ruta => ({ ruta, titulo: tituloDeNota(ruta, archivos[ruta]!) }));

/** Como se cuentan en el panel; el que lleva otra compu de la auditoría, como va allá. */
function comoVan(avance: Avance | null, enOtras: unknown): Papel[] {
  const visitas = leerVisitas(avance?.visitas);
  const alla = new Map(
    registros(enOtras).map(uno => [llavePapel(uno.rubro, texto(uno.nombre)), texto(uno.estado)]),
  );
  return (avance?.papeles ?? []).map(uno => {
    const estado = alla.get(llavePapel(uno.rubro, uno.nombre)) as Papel['estado'] | undefined;
    return comoVa(estado ? { ...uno, estado } : uno, visitas, !seTrabaja(avance));
  });
}

/** Firma y revisa la calidad sólo quien sigue siendo socio, aunque la auditoría todavía diga que es él. */
export const comoSocio = ({ persona, rol = 'socio' }: Yo): string | null =>
  puede('firmar', { rol, titular: false }, ['firma']) ? persona.id : null;

function loDeQuienFirma({ resumen, quitada }: Vista, yo: Yo): readonly PorDecidir[] {
  const semana = comoBloque(resumen?.semana);
  const laFirmo = comoSocio(yo) !== null && semana?.socio.persona_id === comoSocio(yo);
  return !laFirmo || semana.cerrado || quitada ? [] : semana.decidir;
}

/** Lo que concluye quien firma y detiene el informe: se lee y se decide en su compu. */
export const porConcluir = (vista: Vista, yo: Yo): string[] =>
  loDeQuienFirma(vista, yo)
    .filter(({ tipo }) => tipo in SE_CONCLUYE)
    .map(una => una.texto);

/** Las pruebas esperan a que quien firma apruebe la planeación. */
export const faltaLaPlaneacion = (vista: Vista, yo: Yo): boolean =>
  loDeQuienFirma(vista, yo).some(({ tipo }) => tipo === 'planeacion');

export function leerCopia(vista: Vista, archivos: Archivos, yo: Yo) {
  const deControl = (nombre: string) => json(archivos, `_control/${nombre}`);
  const alta = registro(deControl('alta.json'));
  const ejercicio = String(alta.ejercicio || vista.ejercicio || '');
  const suyo = registro(registro(deControl('avance.json')).ejercicios)[ejercicio];
  const avance = esRegistro(suyo) ? (suyo as unknown as Avance) : null;
  const dichos = deControl('pendientes.json');
  const pendientes = pendientesDelEjercicio(
    ...([dichos, ejercicio] as const),
    leerRespuestas(archivos['_control/respuestas_pendientes.jsonl'] ?? ''),
    ...([avance, leerInsistidas(deControl('correcciones.json'))] as const),
  );
  const calendario = registro(json(archivos, 'calculado/calendario.json'));
  const chocaron = registro(json(archivos, 'calculado/correcciones.json'));
  const calidad = calidadParaVer(calendario.calidad);
  const laRevisa = revisaSuCalidad(calidad, yo.persona.id);
  const papel = laRevisa ? null : papelEn(yo, vista);
  const preguntas = registro(json(archivos, 'calculado/preguntas.json'));
  const firma = registro(alta.socio_firma);
  const laFirmo = Boolean(firma.persona_id) && firma.persona_id === comoSocio(yo);
  const visitas = verVisitas(leerVisitas(avance?.visitas), Boolean(avance?.legajo?.fechado));
  // Como en su panel: sin encargo ya no hay periodo ni materialidad que decidir.
  const sinEncargo = registro(calendario.auditable).frena_pruebas === true;
  const entregas: Entrega[] = registros(json(archivos, 'calculado/entregas.json')).map(una => ({
    id: texto(una.id),
    archivo: texto(una.archivo),
    papel: texto(una.papel),
    rubro: texto(una.rubro),
    huella: texto(una.huella),
    nota: texto(una.nota) || null,
  }));
  return {
    vista,
    ejercicio,
    papel,
    laRevisa,
    cuenta: !laRevisa && cuentaEn(yo, vista),
    archivos,
    empresa: texto(alta.empresa) || vista.resumen?.empresa || vista.nombre || 'Otra auditoría',
    quien: quienLaLleva(vista, yo),
    laFirmo,
    /** De la calidad del encargo y de su planeación, lo que le toca a esta persona: lo mismo que en su compu. */
    deLaCalidad: calidad ? loQueEspera(calidad, { socio: laFirmo, revisor: laRevisa }) : [],
    /** Con el legajo cerrado, sólo se contesta lo que pregunta su asistente. */
    cerrada: !seTrabaja(avance),
    /** Quien la firma no cuenta, salvo que también la lleve. */
    laCuenta: !laFirmo || vista.persona === yo.persona.nombre,
    rubros: avance?.rubros ?? [],
    papeles: avance?.papeles ?? [],
    /** Para contar el avance: se revisan en la copia de la compu que los tiene. */
    papelesDeTodas: comoVan(avance, json(archivos, 'calculado/en_otras.json')),
    pendientes: pendientes?.abiertas ?? [],
    conAsi: porDecidir(
      pendientes,
      { decide: papel !== null, papel },
      Boolean(firma.persona_id) && !laFirmo,
    ),
    materialidad: sinEncargo ? null : (pendientes?.recomendada ?? null),
    materialidadVista: registro(registro(dichos).materialidades_recomendadas)[ejercicio],
    /** El periodo que recomendó el asistente, mientras nadie lo decida. */
    periodo: visitas?.estado === 'recomendada' && !sinEncargo ? visitas : null,
    periodoVisto: registro(avance?.visitas).recomendada,
    preguntas: registros(preguntas.abiertas).map(
      (una): Pregunta => ({
        id: texto(una.id),
        tipo: texto(una.tipo),
        titulo: texto(una.titulo),
        // La de la ficha no trae otra pregunta que lo que diría.
        pregunta:
          texto(una.pregunta) ||
          conMayuscula(
            loQueDiriaLaFicha({
              texto: texto(registro(una.ficha).texto),
              antes: texto(registro(una.ficha).antes),
            }),
          ),
        recomendacion: texto(una.recomendacion) || null,
        seAnota: una.se_anota === true,
        evidencia: texto(una.evidencia),
        fundamento: texto(una.fundamento),
        leido: texto(una.leido),
      }),
    ),
    /** Sin ellos, en la compu que la lleva nadie comprueba lo que cita el asistente. */
    librosQueFaltan: registro(
      json(archivos, 'calculado/libros_que_faltan.json'),
    ) as Partial<LibrosQueFaltan>,
    /** Lo que la compu que la lleva ya sabe recibir de un celular. */
    aDistancia: textos(preguntas.a_distancia),
    /** Las decide sólo el socio que firma; la que espera la prueba que él le pidió al cliente no lo espera a él. */
    correcciones: registros(chocaron.socio)
      .filter(({ espera, esperaPrueba }) => laFirmo && espera === true && !esperaPrueba)
      .map(una => ({
        id: texto(una.id),
        que: texto(una.que),
        insistio: texto(una.insistio),
        aviso: texto(registro(una.aviso).texto),
      })),
    /** Lo que alguien le pidió a un papel, y el asistente todavía no le cambia. */
    pedidos: {
      mejoras: todas(archivos['_control/mejoras.jsonl'] ?? ''),
      sinEntrar: registros(chocaron.sin_entrar) as unknown as SinEntrar[],
    },
    entregas,
    fechas: verFechas(contadoDesdeHoy(calendario, new Date(ahora()))),
    resumenSocio:
      cierreParaVer(calendario.cierre)?.documentos.find(({ clave }) => clave === 'socio') ?? null,
    tomas: tomasDe(deControl('toma_celular.json')),
    notas: notasDe(archivos),
  };
}

export type Copia = ReturnType<typeof leerCopia>;

const mismo = ({ rubro, papel }: Entrega, uno: Papel) =>
  llavePapel(rubro, papel) === llavePapel(uno.rubro, uno.nombre);

/** Lo que se abre de un papel, y la huella de cada archivo que se aprobaría con él. */
export function entregadoDe({ entregas }: Copia, papel: Papel) {
  const suyas = entregas.filter(una => mismo(una, papel));
  return {
    entrega: suyas[0] ?? null,
    huellas: Object.fromEntries(suyas.map(({ archivo, huella }) => [archivo, huella])),
  };
}

export const esElPapel = (objeto: Readonly<Record<string, unknown>>, papel: Papel): boolean =>
  llavePapel(objeto.rubro, sinAcentos(String(objeto.papel))) ===
  llavePapel(papel.rubro, papel.nombre);
