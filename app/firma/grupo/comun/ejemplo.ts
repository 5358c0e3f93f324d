// Lo que contestaría el calendario de una empresa inventada que encabeza un grupo.
const PASOS = [
  'Su competencia y su independencia',
  'Sus instrucciones por escrito',
  'Lo que se le pidió de regreso',
  'Lo posterior al cierre',
] as const;

type Hecho = readonly [fecha: string, texto: string] | null;
const pasos = (...hechos: readonly Hecho[]) => ({
  total_pasos: PASOS.length,
  pasos: PASOS.map((titulo, i) => {
    const [fecha, fecha_texto] = hechos[i] ?? [];
    return { titulo, hecho: Boolean(fecha), fecha, fecha_texto };
  }),
});

const TARDE = 'Ya pasó la fecha del informe del grupo (26 de marzo de 2027).';
const FALTAN_TRES =
  'Falta: su competencia y su independencia; lo que se le pidió de regreso; lo posterior al cierre.';
const FALTAN_TODOS =
  'Falta: su competencia y su independencia; sus instrucciones por escrito; lo que se le pidió de regreso; lo posterior al cierre.';

const componentes = (tarde: boolean) => [
  {
    id: 'C1',
    nombre: 'Fabricadora Muestra, S.A. de C.V.',
    que: 'subsidiaria',
    quien_texto: 'El mismo despacho, en otra auditoría',
    trabajo_texto: 'Auditoría completa de sus estados financieros',
    por_que: 'Fabrica casi todo lo que vende el grupo',
    ...pasos(
      ['2026-11-10', '10 de noviembre de 2026'],
      ['2026-11-15', '15 de noviembre de 2026'],
      ['2027-03-19', '19 de marzo de 2027'],
      ['2027-03-24', '24 de marzo de 2027'],
    ),
    estado: 'listo',
    chip: 'Listo',
    tono: 'listo',
    texto: 'Sus cuatro pasos están hechos.',
    avance: {
      texto: '27 de 31 papeles listos en su auditoría de 2026; su informe todavía no se fecha.',
    },
  },
  {
    id: 'C2',
    nombre: 'Distribuidora del Valle Muestra, S.A. de C.V.',
    que: 'subsidiaria',
    quien_texto: 'Otro despacho, Contadores Ejemplo del Valle, S.C.',
    trabajo_texto: 'Sus ventas, sus clientes y sus inventarios',
    por_que: 'Vende una cuarta parte de lo que factura el grupo',
    ...pasos(null, ['2026-11-15', '15 de noviembre de 2026']),
    ...(tarde
      ? { estado: 'vencido', chip: 'Faltan 3', tono: 'rojo', texto: `${FALTAN_TRES} ${TARDE}` }
      : { estado: 'por_hacer', chip: '1 de 4 pasos', tono: 'espera', texto: FALTAN_TRES }),
  },
  {
    id: 'C3',
    nombre: 'Servicios de Personal Muestra, S.A. de C.V.',
    que: 'subsidiaria',
    quien_texto: 'Otro despacho, Auditores Ejemplo del Norte, S.C.',
    trabajo_texto: 'La nómina y sus impuestos',
    por_que: 'Ahí está casi toda la nómina del grupo',
    ...pasos(),
    ...(tarde
      ? { estado: 'vencido', chip: 'Faltan 4', tono: 'rojo', texto: `${FALTAN_TODOS} ${TARDE}` }
      : { estado: 'por_empezar', chip: 'Por empezar', tono: 'espera', texto: FALTAN_TODOS }),
  },
  {
    id: 'C4',
    nombre: 'Inmobiliaria Muestra, S.A. de C.V.',
    que: 'subsidiaria',
    quien_texto: 'El equipo del grupo',
    trabajo_texto: 'Sus inmuebles y las rentas que le cobra al grupo',
    por_que: 'Es dueña de las bodegas',
    pasos: [],
    total_pasos: 0,
    estado: 'equipo',
    chip: 'Lo hace el equipo',
    tono: '',
    texto: 'Su trabajo va en los papeles de esta auditoría.',
    cierre: '2026-09-30',
    cierre_texto: '30 de septiembre de 2026',
  },
];

export type Caso = 'con_componentes' | 'vencido' | 'sin_componentes';

export function ejemplo(caso: Caso = 'con_componentes') {
  const base = { es_grupo: true, ejercicio: '2026', subsidiarias: null };
  if (caso === 'sin_componentes')
    return {
      ...base,
      texto: 'Todavía no se anota ningún componente.',
      cuenta: 'Sin componentes',
      tono: 'warn',
      por_hacer: 0,
      vencidos: 0,
      componentes: [],
      papel: null,
    };
  const tarde = caso === 'vencido';
  return {
    ...base,
    texto: '4 componentes: 1 listo, 2 con pasos por hacer y 1 que trabaja el equipo del grupo.',
    ...(tarde ? { cuenta: '2 tarde', tono: 'rojo' } : { cuenta: '2 por hacer', tono: '' }),
    por_hacer: 2,
    vencidos: tarde ? 2 : 0,
    componentes: componentes(tarde),
    papel: { nombre: 'Auditoría de grupo', listo: false },
  };
}
