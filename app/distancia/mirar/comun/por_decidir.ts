// Si en una copia hay algo que se decida con «Así»: lo recomendado, que todavía nadie contesta.
import { esperaRespuesta } from '../../../agenda/teespera/comun/teespera.ts';
import type { Pendiente, Pendientes } from '../../../dudas/pendientes/comun/panel.ts';
import type { RegistroDeCopia, SoloVer } from './registros.ts';

type Copia = Partial<Pick<SoloVer, 'decide' | 'papel'>>;

/**
 * Con `firmaOtro`, lo del socio que firma no le toca a quien la mira, aunque sea socio. Lo que un socio le pidió al encargado no
 * espera a un socio.
 */
const leToca =
  ({ papel }: Copia, firmaOtro: boolean) =>
  ({ delSocio, delEncargado }: Pick<Pendiente, 'delSocio' | 'delEncargado'>): boolean =>
    papel === 'socio' ? !delEncargado && !(delSocio && firmaOtro) : !delSocio;

/** Los que ya traen qué hacer y esperan el «Así» de quien mira esa copia. */
export function porDecidir(
  pendientes: Pendientes | null,
  copia: Copia,
  firmaOtro: boolean,
): Pendiente[] {
  const toca = leToca(copia, firmaOtro);
  return (pendientes?.abiertas ?? []).filter(
    uno =>
      copia.decide &&
      uno.recomendacion &&
      !uno.contestada &&
      !uno.espera &&
      !uno.apartado &&
      toca(uno),
  );
}

/** Los que le tocan y no traen qué hacer: también el que detiene el informe de quien la firma. */
export const porPlaticar = (
  pendientes: readonly Pendiente[],
  conAsi: readonly Pendiente[],
  { papel, laFirmo }: { papel: SoloVer['papel']; laFirmo: boolean },
): Pendiente[] =>
  pendientes.filter(
    uno =>
      esperaRespuesta(uno) &&
      !uno.espera &&
      !conAsi.includes(uno) &&
      (uno.delSocio ? papel === 'socio' && laFirmo : papel === 'encargado'),
  );

export function hayAsi({
  correcciones,
  equipo,
  pendientes,
  soloVer,
  visitas,
}: RegistroDeCopia): boolean {
  if (!soloVer.decide) return false;
  const deSocio = soloVer.papel === 'socio';
  const firmaOtro = correcciones?.decide.caso === 'otro';
  const toca = leToca(soloVer, firmaOtro);
  return (
    porDecidir(pendientes, soloVer, firmaOtro).length > 0 ||
    (deSocio && Boolean(pendientes?.recomendada || visitas?.estado === 'recomendada')) ||
    (equipo?.espera?.compus ?? []).some(({ pendientes: suyos = [] }) =>
      suyos.some(
        p =>
          p.recomendacion &&
          !p.contestada &&
          !p.respondida &&
          !p.espera_socio &&
          !p.espera_prueba &&
          !p.solo_ahi &&
          toca({ delSocio: p.para === 'socio', delEncargado: p.resuelve === 'encargado' }),
      ),
    )
  );
}
