// Lo que espera de quien mira una copia y decide en ella: lo demás lo atiende la compu que la lleva.
import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';

const uno = (n: number, singular: string, plural: string) => (n === 1 ? singular : plural);

export function loQueDecideEnLaCopia({
  autorizar,
  conAsi,
  fija,
  platicar,
}: {
  /** Lo que se insistió sin fundamento. */
  autorizar: number;
  /** Pendientes con su recomendación. */
  conAsi: number;
  /** El periodo y la materialidad, si también esperan su «Así». */
  fija: readonly string[];
  /** Los que no la traen. */
  platicar: number;
}): Espera[] {
  const asi = conAsi + fija.length;
  const cuales = conAsi > 0 ? 'Entre ellos,' : uno(asi, 'Es', 'Son');
  const todas: Espera[] = [
    {
      clave: 'decidir',
      tono: 'warn',
      titulo: 'Por autorizar',
      n: autorizar,
      detalle: `${uno(autorizar, 'Alguien insistió', 'Insistieron')} sin fundamento contra un aviso del asistente: lo decides tú, platicándolo. No detiene lo demás.`,
      boton: 'Decidir',
    },
    {
      clave: 'pendientes',
      tono: 'warn',
      titulo: 'Para decidir con “Así”',
      n: asi,
      detalle: `El asistente ya recomienda qué hacer: “Así” ${uno(asi, 'lo', 'los')} deja como ${uno(asi, 'lo', 'los')} recomienda.${fija.length > 0 ? ` ${cuales} ${enumerar(fija)}.` : ''}`,
      boton: uno(asi, 'Verlo', 'Verlos'),
    },
    {
      clave: 'platicar',
      tono: 'warn',
      titulo: 'Pendientes por contestar',
      n: platicar,
      // De lejos sólo se acepta: lo que se le escribe queda recomendado en cuanto lo revisa.
      detalle:
        'El asistente no recomienda qué hacer: escríbele qué decides, con “Platicarlo”. Al revisarlo te lo deja recomendado, y lo aceptas con “Así”.',
      boton: uno(platicar, 'Verlo', 'Verlos'),
    },
  ];
  return todas.filter(({ n }) => n > 0);
}
