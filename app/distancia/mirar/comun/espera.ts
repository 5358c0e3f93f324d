// Lo que espera de quien mira una copia y decide en ella: lo demás lo atiende la compu que la lleva.
import type { Espera } from '../../../agenda/teespera/comun/teespera.ts';

const uno = (n: number, singular: string, plural: string) => (n === 1 ? singular : plural);

export function loQueDecideEnLaCopia({
  autorizar,
  conAsi,
  platicar,
}: {
  /** Lo que se insistió sin fundamento. */
  autorizar: number;
  /** Pendientes con su recomendación. */
  conAsi: number;
  /** Los que no la traen. */
  platicar: number;
}): Espera[] {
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
      n: conAsi,
      detalle: `El asistente ya recomienda qué hacer: “Así” ${uno(conAsi, 'lo', 'los')} deja como ${uno(conAsi, 'lo', 'los')} recomienda.`,
      boton: uno(conAsi, 'Verlo', 'Verlos'),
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
