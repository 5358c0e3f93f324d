// Lo que contestaría el calendario de una empresa inventada: lo que no ha corregido pasa la materialidad.
const FRASE =
  'quedan 3 incorrecciones sin corregir (1 de un papel sin terminar): la utilidad tiene $328,950.00 de más y $139,200.00 de menos; la materialidad es de $290,000.00';

export const ejemplo = () => ({
  situacion: 'pasan',
  texto: `${FRASE[0]!.toUpperCase()}${FRASE.slice(1)}.`,
  lista: [
    {
      nombre: 'Falta estimar la mercancía de lento movimiento (“Lento movimiento”)',
      texto:
        '$328,950.00 de más en la utilidad; falta platicarlo con la empresa; su papel está sin terminar.',
    },
    {
      nombre: 'Una venta de septiembre no está registrada (“Corte de ventas”)',
      texto: '$92,800.00 de menos en la utilidad; la empresa no lo aceptó.',
    },
    {
      nombre: 'Un gasto de enero se registró en diciembre (“Corte de gastos”)',
      texto: '$46,400.00 de menos en la utilidad; falta platicarlo con la empresa.',
    },
  ],
  firma: { persona_id: 'p1', nombre: 'Jorge Medina' },
  socio_conclusion: null as object | null,
  impide: `${FRASE}. Solas o juntas la pasan, y falta lo que concluye de ellas quien firma (NIA 450, párrafo 11)`,
  socio: `${FRASE} (NIA 450, párrafo 11)`,
  huella: 'b1c2',
});
