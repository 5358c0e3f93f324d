// Lo que contestaría el calendario de una empresa inventada, a mediados de octubre.
export const ejemplo = () => ({
  impide: [
    'falta que 2 personas del equipo confirmen su independencia de 2026 (NIA 220 (Revisada), párrafo 21)',
  ],
  donde: ['independencia'],
  mas: [
    'una confirmación llegó por la empresa y no directo del banco: se comprueba quién la mandó (NIA 505, párrafo 10)',
    '2 papeles se aprobaron en menos de un minuto: “Conciliación bancaria” y “Arqueo de caja”',
  ],
  espera_socio: ['C3'],
  pesan: ['C5'],
  por_saber: ['C6'],
});
