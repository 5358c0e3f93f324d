// El registro del panel. Lo juntan en el techo las claves de cada tema.
export type {
  CambiosDelPanel,
  ClaveDelPanel,
  Claves,
  VisorRecord,
} from '../../../casa/comun/claves.ts';
