// «Antes de firmar» con lo que contesta el calendario de verdad en una auditoría inventada: los documentos con instrucciones,
// las señales de la balanza, los expertos del despacho y un encargo que no se acepta.

import { crearBloques, igual } from '../../../photo/bloques.ts';
import { enUnaInventada } from '../../../photo/inventada.ts';
import { recorrido } from '../../../photo/marco.ts';
import { frasesDelSocio } from '../../../photo/parte_firmar.ts';
import { verFirma } from './comun/partes.ts';

const MARCHA = '#firmar-marcha';
const EXPERTOS = '#firmar-experto';
const AUDITABLE = '#firmar-auditable';
const ENCARGADA = 'Laura Campos';
const GERENTE = 'Ana Solís';
const SOCIO = 'Jorge Medina';
const ACTUARIO = 'El experto del despacho: actuario';
const VALUADOR = 'El experto del despacho: valuador de inmuebles';
const CALCULOS = 'Cálculos actuariales';
const AVALUO = 'Revaluación contra avalúo';

const aprobo = (fecha: string) => ({
  estado: 'revisado',
  aprobacion: { quien: GERENTE, fecha },
});
const PAPELES = [
  { rubro: '500', nombre: 'Conciliación bancaria', estado: 'pendiente' },
  { rubro: '2400', nombre: CALCULOS, estado: 'pendiente', relacion: `experto: ${CALCULOS}` },
  { rubro: 'GENERALES', nombre: ACTUARIO, estado: 'listo', relacion: `experto: ${CALCULOS}` },
  { rubro: '1800', nombre: AVALUO, ...aprobo('2027-02-10'), relacion: `experto: ${AVALUO}` },
  { rubro: 'GENERALES', nombre: VALUADOR, ...aprobo('2027-02-12'), relacion: `experto: ${AVALUO}` },
];

const AVANCE = {
  preparacion: { estado: 'lista' },
  rubros: [
    { clave: '500', nombre: 'Efectivo en caja y bancos' },
    { clave: '1800', nombre: 'Propiedades, planta y equipo' },
    { clave: '2400', nombre: 'Beneficios a los empleados' },
    { clave: 'GENERALES', nombre: 'Generales' },
  ],
  visitas: {
    abierta: 'final',
    decidida: {
      preliminar: {
        desde: '2026-01',
        hasta: '2026-09',
        corte: '2026-09-30',
        fecha: '2026-10-20',
      },
      final: { desde: '2026-10', hasta: '2026-12', cierre: '2026-12-31', fecha: '2027-01-25' },
    },
  },
  fechas: { informe: { fecha: '2027-03-31' }, carta: { firmada: '2026-08-01' } },
  papeles: PAPELES,
};

const uso = (papel: string, campo: string, rubro: string, nombre: string, razon: string) => ({
  papel,
  campo,
  usa: { rubro, nombre },
  razon,
  relacion: `experto: ${nombre}`,
  quien: ENCARGADA,
  cuando: '2026-11-01T10:00:00-06:00',
});

const senal = (clave: string, nombre: string, texto: string) => ({
  clave,
  nombre,
  corto: nombre.toLowerCase(),
  hay: true,
  texto,
  fundamento: 'NIA 570 (Revisada), párrafo 10 y los ejemplos de su párrafo A3',
});
const SENALES = [
  senal(
    'capital_contable',
    'Capital contable negativo',
    'La empresa debe $1,250,000 más de lo que tiene.',
  ),
  senal(
    'capital_trabajo',
    'Capital de trabajo negativo',
    'Debe pagar en un año $2,400,000 y tiene $1,100,000.',
  ),
  senal(
    'perdidas_capital',
    'Pérdidas de dos terceras partes del capital social',
    'Ha perdido $3,600,000 de un capital social de $5,000,000.',
  ),
  senal(
    'perdida_operacion',
    'Pérdida de operación',
    'Perdió $640,000 en lo que hace todos los días.',
  ),
  senal('perdida_neta', 'Pérdida del ejercicio', 'Perdió $910,000 en 2026.'),
  senal(
    'pasivos',
    'Pasivos que crecen más que los ingresos',
    'Lo que debe creció 38 % y sus ingresos, 4 %.',
  ),
  senal(
    'impuestos',
    'Impuestos y cuotas que se acumulan',
    'Debe $480,000, 62 % más que hace un año.',
  ),
  senal('ingresos', 'Ingresos que caen', 'Vendió 21 % menos que en 2025.'),
];

const pendiente = (id: string, fecha: string, titulo: string, cita: string, mas: object) => ({
  id,
  fecha,
  titulo,
  ejercicio: '2026',
  estado: 'abierta',
  a_quien: 'el encargado',
  tema: 'Documentos del cliente',
  materialidad: 'por_saber',
  prioritario: false,
  observado: 'Un texto dirigido a un asistente.',
  pregunta: '¿Quién lo escribió y por qué?',
  fundamento: {
    cita,
    por_que: 'Pone en duda que el documento sea auténtico.',
    verificado: false,
    razon: 'sin el libro de las NIA del despacho',
  },
  ...mas,
});

const del2026 = (dicho: object) => ({ version: 1, ejercicios: { 2026: dicho } });
const REGISTROS = {
  alta: {
    empresa: 'Abarrotes Muestra, S.A. de C.V.',
    ejercicios: {
      2026: { carpetas: {}, espejos: {}, socio_firma: { persona_id: 'p1', nombre: SOCIO } },
    },
  },
  avance: del2026(AVANCE),
  experto: del2026({
    usos: [
      uso(ACTUARIO, 'actuarial', '2400', CALCULOS, 'Las obligaciones laborales son un riesgo.'),
      uso(
        VALUADOR,
        'inmuebles',
        '1800',
        AVALUO,
        'La revaluación de la bodega pesa en los activos.',
      ),
    ],
  }),
  senales: del2026({
    fecha: '2027-02-15T10:00:00-06:00',
    senales: SENALES,
    actual: { nombre: 'Balanza de diciembre 2026.xlsx' },
  }),
  sospechosos: {
    version: 1,
    documentos: [
      {
        id: 'D1',
        nombre: 'Contrato de arrendamiento.docx',
        pendiente: 'P12',
        archivo: '/cliente/Contrato de arrendamiento.docx',
        sha256: 'f'.repeat(64),
        estado: 'apartado',
        ejercicio: '2026',
        encontrado: [{ clase: 'dirigido', donde: 'el texto oculto de Word' }],
      },
    ],
  },
  pendientes: {
    version: 1,
    materialidades: {},
    pendientes: [
      pendiente(
        ...(['P9', '2027-01-14T10:00:00-06:00'] as const),
        'Un documento traía instrucciones para un asistente',
        'NIA 240, párrafos 13 y 14',
        {
          comprobado: 'Al abrir el archivo, en su hoja de enero.',
          orden_en_documento: {
            archivo: 'Auxiliar de bancos.xlsx',
            donde: 'hoja «Enero», celda Z90',
            como: 'los_dos',
            dice: 'pedía no reportar un ajuste',
          },
        },
      ),
      pendiente(
        ...(['P12', '2027-01-20T10:00:00-06:00'] as const),
        '¿Se puede usar “Contrato de arrendamiento.docx”?',
        'NIA 500, párrafo 11',
        {
          comprobado: 'Lo apartó Varemo al copiar la carpeta del cliente.',
          prioritario: true,
          sospechoso: 'D1',
        },
      ),
    ],
  },
  auditable: del2026({
    propuesta: {
      senales: [{ texto: 'El dueño decide todo.', fuente: 'la entrevista' }],
      a_favor: 'Pocos movimientos.',
      recomienda: 'sustantivo',
      por_que: 'Con pruebas de detalle se cubre.',
      fecha: '2026-09-01T10:00:00-06:00',
    },
    decision: {
      salida: 'no_aceptar',
      razon: 'La administración limita el acceso a los cobros.',
      nombre: SOCIO,
      persona_id: 'p1',
      fecha: '2026-09-03T10:00:00-06:00',
      recomendaba: 'sustantivo',
      contra: true,
    },
  }),
};

export const porFirmar = recorrido({ nombre: 'por_firmar', etiqueta: 'gustos1' }, async marco => {
  const { js, dice, panel, clicEn, lee, parte, revisa, foto } = marco;
  const { leeBloque, traer } = crearBloques(marco);
  let dicho: Record<string, unknown> = {};
  await enUnaInventada(marco, '2027-02-20', REGISTROS, async ({ contesta }) => {
    dicho = await contesta('calendario.py', 'visor');
  });
  await panel(verFirma(dicho));
  await clicEn('#lista-firmar .plegable-boton');
  const frases = await frasesDelSocio(js);

  await parte('los documentos con instrucciones', async () => {
    const suyas = frases.filter(una => una.includes('instrucciones para un asistente'));
    dice(
      suyas.length === 1 &&
        suyas[0]!.startsWith(
          '2 documentos traían instrucciones para un asistente o texto escondido y el encargado no los ha revisado: “Contrato de arrendamiento.docx” (P12; Varemo lo apartó y ningún papel lo usó) y “Auxiliar de bancos.xlsx” (P9; lo encontró quien lo abrió). No se obedecieron',
        ) &&
        suyas[0]!.includes('NIA 240, párrafos 13 y 14, y NIA 500, párrafo 11'),
      `un solo renglón para los dos caminos, cada documento con su pendiente y de dónde salió (${JSON.stringify(suyas)})`,
    );
    await js(() =>
      [...document.querySelectorAll('#firmar-mas > *')]
        .find(una => una.textContent!.includes('instrucciones para un asistente'))!
        .scrollIntoView({ block: 'center' }),
    );
    await revisa('Antes de firmar, los documentos con instrucciones en un solo renglón');
    await foto('gustos1-documentos');
  });

  await parte('la empresa en funcionamiento', async () => {
    const leer = () =>
      js(cual => {
        const fila = document.querySelector(cual)!;
        const textos = (que: string) =>
          [...fila.querySelectorAll(que)]
            .filter(uno => uno.checkVisibility())
            .map(uno => uno.textContent!.trim());
        return {
          chip: textos('.chip').join(),
          notas: textos('.nota-papel'),
          verMas: textos('button').some(uno => uno.includes('Ver más')),
          plegado: textos('summary').join(),
          abierto: fila.querySelector('details')?.open,
          senales: [...fila.querySelectorAll('details[open] li')].map(
            una => [una.querySelector('strong')?.textContent ?? '', una.textContent!] as const,
          ),
        };
      }, MARCHA);
    const visto = await leer();
    dice(
      visto.chip === 'Falta su papel' &&
        igual(visto.notas.slice(0, 2), [
          'Hay señales sobre la empresa en funcionamiento (8 en la balanza del cierre) y su papel todavía no entra al alcance.',
          'Con señales, se revisa la evaluación de la dirección, sus planes y si hay una incertidumbre material (NIA 570 Revisada, párrafo 16).',
        ]) &&
        visto.plegado === 'Las de la balanza del cierre · 8' &&
        !visto.abierto &&
        !visto.verMas,
      `el renglón sin “y 7 más” ni “Ver más”, y su lista plegada con cuántas son (${JSON.stringify(visto)})`,
    );
    await traer(MARCHA, 'center');
    await revisa('Antes de firmar, la empresa en funcionamiento con su lista plegada');
    await foto('gustos1-marcha');
    await clicEn(`${MARCHA} summary`);
    const { senales } = await leer();
    dice(
      senales.length === 8 &&
        senales.every(([nombre, texto]) => nombre.endsWith(':') && /\d/.test(texto)) &&
        senales[1]![0] === 'Capital de trabajo negativo:' &&
        senales[2]![0] === 'Pérdidas de dos terceras partes del capital social:',
      `abierta, cada señal con su nombre en negritas y su cifra (${JSON.stringify(senales.map(([nombre]) => nombre))})`,
    );
    // Con otro dato, su renglón se hace otra vez.
    await panel(verFirma({ ...dicho, marcha: { ...(dicho.marcha as object), firma: null } }));
    dice(
      (await leer()).abierto,
      'la lista que se abrió sigue abierta al volver a pintar la pantalla',
    );
    await clicEn(`${MARCHA} summary`);
  });

  await parte('los expertos', async () => {
    const filas = (await leeBloque(EXPERTOS))?.filas ?? [];
    dice(
      igual(
        filas.map(({ titulo, chip, tono, etiquetas, botones }) => [
          titulo,
          chip,
          tono,
          etiquetas.join(),
          botones.join(),
        ]),
        [
          [ACTUARIO, 'Sin aprobar', 'espera', 'Lo usa:', 'Platicarlo'],
          [VALUADOR, 'Aprobado', 'listo', 'Lo usa:', 'Platicarlo'],
        ],
      ) &&
        filas[0]!.texto.includes(`Lo usa: “${CALCULOS}” (2400).`) &&
        filas[0]!.texto.includes('no toma su trabajo como evidencia (NIA 620, párrafos 12 y 13)') &&
        filas[1]!.texto.includes(`Lo aprobó ${GERENTE}; su conclusión dice`),
      `cada experto con su pastilla, el papel que usa su trabajo y “Platicarlo” (${JSON.stringify(filas)})`,
    );
    const repetidas = frases.filter(una => una.includes('experto del despacho'));
    dice(
      repetidas.length === 0,
      `y su línea no se repite en la lista de abajo (${JSON.stringify(repetidas)})`,
    );
    await traer(EXPERTOS, 'center');
    await revisa('Antes de firmar, los expertos del despacho');
    await foto('gustos1-expertos');
  });

  await parte('no aceptar', async () => {
    const visto = await lee(AUDITABLE);
    dice(
      visto?.texto.includes('No se acepta') &&
        visto.texto.includes(
          'Mientras siga así, los papeles de pruebas tampoco corren; los generales sí.',
        ),
      `“No aceptar” dice que los papeles de pruebas no corren (${visto?.texto})`,
    );
    await traer(AUDITABLE, 'center');
    await revisa('Antes de firmar, «No aceptar» con los papeles de pruebas detenidos');
    await foto('gustos1-no-aceptar');
  });
});
