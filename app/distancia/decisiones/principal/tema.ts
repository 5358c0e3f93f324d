import { join } from 'node:path';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearNoSeAplico } from '../../../cimientos/nucleo/principal/no_se_aplico.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import type { Aclaraciones } from '../../../dudas/platicas/principal/crear.ts';
import type { CopyListing } from '../../copias/comun/registros.ts';
import type { RegistroDeCopia } from '../../mirar/comun/registros.ts';
import type { CualCopia } from '../comun/registros.ts';
import type { CopiasParaDecidir } from './copias.ts';
import { crearDecisiones } from './crear.ts';
import { crearEjemplo } from './ejemplo.ts';
import { claveDelRastro } from './panel.ts';
import { crearPlaticas } from './platica.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  sellos: Sellos;
  copiasDelDespacho: Pick<CopiasParaDecidir, 'carpeta' | 'segundosDe'> & {
    ultima(): CopyListing | null;
    leerPedidos: CopiasParaDecidir['pedidos'];
  };
  mirar: Pick<CopiasParaDecidir, 'copiaParaDecidir' | 'volverAMostrar'> & {
    panelDe(copia: CualCopia): Promise<RegistroDeCopia | null>;
  };
  platicas: Pick<Aclaraciones, 'abrirAparte' | 'conversaciones'>;
  guia: { pasoHecho(parte: 'socio', id: string): Promise<void> };
}

export function decisiones(casa: Necesita) {
  const { base, nube, sellos } = casa;
  const platicas = crearPlaticas({
    ...base,
    carpetaDeCopias: () => casa.copiasDelDespacho.carpeta(),
    panelDe: copia => casa.mirar.panelDe(copia),
    esperarYo: nube.esperarYo,
    sesiones: () => casa.platicas,
  });
  const pasoHecho = (paso: string) => void casa.guia.pasoHecho('socio', paso);
  const { respuestas, ...suyas } = crearDecisiones({
    ...base,
    copias: {
      carpeta: () => casa.copiasDelDespacho.carpeta(),
      ultimas: () => casa.copiasDelDespacho.ultima()?.vistas ?? [],
      pedidos: () => casa.copiasDelDespacho.leerPedidos(),
      segundosDe: pedido => casa.copiasDelDespacho.segundosDe(pedido),
      copiaParaDecidir: d => casa.mirar.copiaParaDecidir(d),
      volverAMostrar: () => casa.mirar.volverAMostrar(),
    },
    quienFirma: sellos.quienFirma,
    decirNoSeAplico: crearNoSeAplico({ ...base, cual: 'a_distancia' }),
    hayNube: async () => (await nube.configNube()) !== null,
    normal: join(base.datos, 'revision_normal.json'),
    platicas,
    pasoHecho,
  });
  /** Leerlas también manda lo que se quedó aquí, y avisa de lo que no se aplicó, aunque nadie vea su lista. */
  const seguirLasQueEsperan = async () => {
    if (suyas.esperan()) await suyas.misDecisiones(true);
  };
  if (!base.foto) {
    nube.alVolverLaConexion(seguirLasQueEsperan, 2 * SEGUNDO);
    // A quien le quitaron el acceso tampoco se le queda lo que decidió de los clientes: al leerlas, se borran.
    nube.alCambiarAcceso(({ noValida }) => noValida && suyas.misDecisiones(true));
  }
  return {
    ...suyas,
    platicas,
    da: {
      respuestas,
      ejemplo: crearEjemplo(() => casa.copiasDelDespacho.ultima()?.vistas ?? [], pasoHecho),
      claves: { aDistancia: claveDelRastro() },
      ...(!base.foto && {
        ritmo: {
          alAbrir: [
            [0, platicas.borrarLasDeAntes],
            [
              40 * SEGUNDO,
              // Sólo quien ve copias pudo dejar algo por mandar.
              async () => nube.veCopias() && suyas.misDecisiones(true),
            ],
          ],
          cada: [[3 * MINUTO, seguirLasQueEsperan]],
        },
      }),
    } satisfies Da,
  };
}
