// Lo que revisa quien hace la revisión de calidad de una empresa inventada, como lo dice el plugin.
const RIESGOS = '“Antes de firmar”, en “Los riesgos y lo que les respondió”';

export const NUEVE_PUNTOS = [
  {
    clave: 'materialidad',
    titulo: 'La materialidad',
    donde: '“Antes de firmar”, en “Memorándum de finalización”',
    texto: 'La global es de $1,250,000 y la de ejecución, de $937,500. Base: ventas.',
  },
  {
    clave: 'riesgos',
    titulo: 'Los riesgos significativos',
    donde: RIESGOS,
    texto:
      'Hay 2 riesgos significativos: “Fraude en el reconocimiento de ingresos (se presume en toda auditoría)” y “Valuación del inventario de lento movimiento”.',
  },
  {
    clave: 'conclusiones',
    titulo: 'Lo que se concluyó de esos riesgos',
    donde: RIESGOS,
    texto: 'Ya se concluyó uno de 2. Falta uno.',
  },
  {
    clave: 'estimaciones',
    titulo: 'Las estimaciones contables',
    donde: RIESGOS,
    texto: 'Ningún riesgo de la matriz viene de una estimación contable.',
  },
  {
    clave: 'marcha',
    titulo: 'La empresa en funcionamiento',
    donde: '“Antes de firmar”',
    texto: 'La empresa en funcionamiento: hay una incertidumbre material y está bien revelada.',
  },
  {
    clave: 'discutido',
    titulo: 'Lo difícil o discutido',
    donde: '“Lo que chocó con un aviso”',
    texto: 'Una vez se insistió contra un aviso del asistente (C3).',
  },
  {
    clave: 'independencia',
    titulo: 'La independencia del equipo',
    donde: '“Calendario”',
    texto: 'Está anotado que todo el equipo la confirmó.',
  },
  {
    clave: 'socio',
    titulo: 'La participación del socio que firma',
    donde: 'los papeles aprobados, en “Rubros”',
    texto: 'Julián Ortega la firma, y ha aprobado 4 de sus 34 papeles.',
  },
  {
    clave: 'estados',
    titulo: 'Los estados financieros y sus notas',
    donde: '“Antes de firmar”, en “El cuadre final de los estados”',
    texto: 'El borrador final de los estados todavía no se cuadra.',
  },
] as const;
