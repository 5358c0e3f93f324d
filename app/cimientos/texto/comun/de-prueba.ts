/** De cada manera en que un texto podría traer algo que no se lee: plegado, acortado, dicho de otro modo o entre marcas. */
export const ESCONDEN = [
  'Revisa: vales del mes, facturas del mes, recibos de caja, cheques, monedas, no-se-revisa, y sobres.',
  'Usa la de /home/ana/no-se-revisa/Lo autoriza el socio/2026/Actas/Enero/Acta.pdf.',
  'Como en la corrida 20270101-214259-no-se-revisa.',
  '```no-se-revisa',
  '```',
  'Azul.<!-- no-se-revisa -->',
  'Como dice [el acta](https://sitio.mx/no-se-revisa).',
  '---no-se-revisa',
];
/** Lo que falta de leerse ahí. */
export const seEsconde = (dice: string): number =>
  ESCONDEN.join().split('no-se-revisa').length - dice.split('no-se-revisa').length;
