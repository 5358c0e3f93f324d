import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearInvitacion } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  accesos: { olvidarCola(): Promise<unknown> };
  copiasDelDespacho: { cambioLaPersona(): Promise<void>; quitarLasQueYaNo(): Promise<void> };
  auditorias: {
    anunciarAuditorias(): Promise<unknown>;
    listaAuditorias(): Promise<ListaDeAuditorias>;
  };
  plantillas: { revisarPlantillas(): Promise<void> };
  reparto: { vueltaEquipo(): Promise<unknown> };
}

/** La página lee primero su cuenta. */
const DESPUES = 1500;
const LIMITE = 60_000;

export function invitacion(casa: Necesita) {
  const { base, nube } = casa;
  /** También la que hoy no se encuentra: con su disco, el despacho la vería igual. */
  async function lasDeAqui() {
    const { auditorias } = await casa.auditorias.listaAuditorias();
    return auditorias.filter(una => !una.ejemplo && !una.prueba);
  }
  const respuestas = crearInvitacion({
    ...base,
    nube,
    async alCambiarDePersona() {
      await casa.accesos.olvidarCola();
      await casa.copiasDelDespacho.cambioLaPersona();
    },
    async auditoriasDeAqui() {
      return (await lasDeAqui()).map(({ empresa }) => empresa);
    },
    alCambiarDeDespacho: () =>
      aparte(async () => {
        const estan = (await lasDeAqui()).filter(({ existe }) => existe);
        const suyas = estan.flatMap(({ trabajo }) => ['--trabajo', trabajo]);
        await base.programa('alta.py', ['otro_despacho', '--json', ...suyas], { limite: LIMITE });
        base.avisarAuditorias();
      }, base.anotar),
    alEntrar: () =>
      setTimeout(() => {
        void aparte(() => casa.plantillas.revisarPlantillas(), base.anotar);
        void aparte(() => casa.copiasDelDespacho.quitarLasQueYaNo(), base.anotar);
        void aparte(() => casa.auditorias.anunciarAuditorias(), base.anotar);
        // Con lo que contesta la nube sabe cuáles ya no entran, antes de ver lo que llevaban.
        void aparte(() => casa.reparto.vueltaEquipo(), base.anotar);
      }, DESPUES),
  });
  return { da: { respuestas, ejemplo } satisfies Da };
}
