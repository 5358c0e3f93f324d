// Lo que contestaría el calendario de una empresa inventada con dos expertos contratados por su despacho.
const socio = (uno: string) =>
  `el trabajo de “${uno}” todavía no es evidencia para “Cálculos actuariales”: falta que una persona apruebe su papel (NIA 620, párrafos 12 y 13)`;
const ACTUARIO = 'El experto del despacho: actuario';

export const ejemplo = () => ({
  norma: 'NIA 620, párrafos 12 y 13',
  papeles: [
    {
      nombre: ACTUARIO,
      estado: 'listo',
      aprobado_por: null,
      usa: { nombre: 'Cálculos actuariales', rubro: '2400' },
      socio: socio(ACTUARIO),
    },
    {
      nombre: 'El experto del despacho: valuador',
      estado: 'revisado',
      usa: { nombre: 'Revaluación contra avalúo', rubro: '1800' },
      socio: 'el avalúo ya es evidencia',
      aprobado_por: 'Ana Solís',
    },
  ],
});
