import { join } from 'node:path';
import type { Nube } from '../../nube/principal/nube.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import type { Da } from '../../nucleo/principal/tema.ts';
import { crearLegajos } from './cerrados.ts';
import { crearLlaves } from './llaves.ts';
import { crearConSellos, crearSellados } from './panel.ts';
import { crearPersona } from './persona.ts';
import { crearRecibir } from './recibir.ts';

export type Sellos = ReturnType<typeof sellos>;

export function sellos({ base, nube }: { base: Base; nube: Nube }) {
  const { llaves, esDeUnDespacho } = crearLlaves({
    ...base,
    entorno: base.sistema.entorno,
    configNube: () => nube.configNube(),
  });
  const { persona, quienFirma } = crearPersona({
    async llaves() {
      // En Windows están dentro de Linux: con otra, el programa no le creería a quien decide.
      if (base.linux.activo()) await base.linux.revisar();
      return llaves();
    },
    esDeUnDespacho,
    nube,
  });
  const archivo = join(base.datos, 'sellos_recibidos.json');
  const recibir = crearRecibir({ ...base, archivo, persona });
  const recibirTodas = async () => {
    if (base.foto) return;
    for (const trabajo of base.registro.leerRegistro().recientes)
      await recibir(trabajo).catch(error => base.anotar(`sellos: ${error}`));
  };
  /** Con las que hay en Windows mientras Linux no contesta, nada de lo aprobado lo estaría. */
  const aLaMano = async () => (base.casaConocida() ? llaves() : null);
  const sellados = crearSellados({ llaves: aLaMano, recibir });
  return {
    persona,
    quienFirma,
    recibir,
    /** Los sellos de la auditoría que se ve, ya comprobados. */
    sellados,
    legajos: crearLegajos(aLaMano),
    conSellos: crearConSellos({ ...base, sellados }),
    da: { ritmo: { alAbrir: [[0, recibirTodas]] } } satisfies Da,
  };
}
