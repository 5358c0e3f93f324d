// Cada ruta de la nube, pedida por cada quien: una nueva sin su renglón no pasa.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { anioDe } from './calidad/comun.ts';
import { huellaDeSecreto } from './datos.ts';
import { crearGente, GENTE, type Quien } from './de-prueba.ts';
import { RUTAS } from './rutas.ts';

const TODOS: Quien[] = ['titular', 'socio', 'administra', 'encargada', 'auxiliar'];
const LLEVAN_GENTE: Quien[] = ['titular', 'administra'];
const SOCIOS: Quien[] = ['titular', 'socio'];

test('cada ruta le contesta sólo a quien le toca', async () => {
  const { llevar, pedir, invitar, empresa, cifrado, ids, compuDe } = await crearGente();
  for (const quien of ['administra', 'sin acceso', 'otra']) await invitar(quien);
  await pedir('titular', 'POST /v1/personas/rol', { id: ids.administra, administra: true });
  await pedir('titular', 'POST /v1/personas/baja', { id: ids['sin acceso'] });
  await pedir('titular', 'GET /v1/cuenta', null, 'la otra del titular');
  await pedir('otra', 'GET /v1/cuenta', null, 'perdida');
  const huellas = ['Del socio', 'Del titular', 'Sin firma'].map(empresa);
  const [delSocio, delTitular, sinFirma] = huellas as [string, string, string];
  const anunciada = (huella: string, firma?: string) => ({
    huella,
    ejercicio: '2026',
    nombre: cifrado('A'),
    identidad: cifrado('A'),
    carpetas: cifrado('[]'),
    firma,
  });
  const auditorias = [
    anunciada(delSocio, ids.socio),
    anunciada(delTitular, 'titular'),
    anunciada(sinFirma),
  ];
  await llevar('auxiliar', auditorias);

  const una = { empresa: delSocio, ejercicio: '2026', nombre: cifrado('A') };
  const medido = { papeles: 1, revisados: 1, medidos: 1, segundos_revision: 1, segundos_agente: 1 };
  const dia = { auditoria: 'a'.repeat(32), ejercicio: '2026', fecha: '2026-10-01' };
  const curso = { fecha: '2026-09-01', horas: 8, tema: 'etica', curso: 'Uno' };
  const equipo = { nombre: cifrado('Norte'), personas: [ids.encargada], empresas: [delTitular] };
  const evento = { que: 'abrio', empresa: delSocio, compu: compuDe('auxiliar') };
  const decision = {
    id: 'd'.repeat(32),
    empresa: delSocio,
    ejercicio: '2026',
    compu: compuDe('auxiliar'),
    de: ids.socio,
    huella: 'e'.repeat(64),
    pieza: 'x',
    epoca: 1,
    borrador: true,
  };
  const valoracion = { tipo: 'matriz_valorar', riesgo: 'gobierno_carga', valor: 'bajo' };
  const consulta = {
    tipo: 'consulta',
    tema: 'Un arrendamiento raro',
    a_quien: 'Otro socio',
    conclusion: 'Es un arrendamiento',
    implementacion: 'Se ajustó el papel',
  };
  const compu = compuDe('auxiliar');
  const copia = { empresa: delSocio, ejercicio: '2026', manifiesto: 'eA==', piezas: [] };
  const VEN: Quien[] = ['titular', 'socio', 'auxiliar'];
  await pedir('titular', 'POST /v1/vistas/copia', { prender: true });
  const celular = { invitacion: 'a'.repeat(64), epoca: 1, llaves: 'eA==' };
  await pedir('encargada', 'POST /v1/celulares/invitar', {
    ...celular,
    invitacion: huellaDeSecreto('una'),
  });
  const { dicho: deLaEncargada } = await pedir('nadie', 'POST /v1/celulares/entrar', {
    invitacion: 'una',
  });
  const casos: [string, object | null, Quien[]][] = [
    ['GET /v1/cuenta', null, TODOS],
    ['GET /v1/hora', null, TODOS],
    ['POST /v1/actualizar/noche', { desde: 22 }, SOCIOS],
    ['GET /v1/personas', null, LLEVAN_GENTE],
    ['POST /v1/personas', { nombre: 'Nadie' }, LLEVAN_GENTE],
    ['POST /v1/personas/invitar', { id: ids.otra }, LLEVAN_GENTE],
    ['POST /v1/personas/rol', { id: ids.otra, rol: 'encargado' }, LLEVAN_GENTE],
    // Nadie se da su papel, y el del titular lo dice él.
    ['POST /v1/personas/rol', { id: ids.administra, rol: null }, ['titular']],
    ['POST /v1/personas/rol', { id: 'titular', rol: 'socio' }, ['titular']],
    ['POST /v1/personas/rol', { id: ids.administra, administra: true }, ['titular']],
    ['POST /v1/personas/nombre', { id: ids.otra, nombre: 'Otra' }, LLEVAN_GENTE],
    ['POST /v1/personas/baja', { id: ids.otra }, LLEVAN_GENTE],
    ['POST /v1/lugar', { lugar: 'premium' }, TODOS],
    ['POST /v1/lugar', { id: ids.otra, lugar: 'premium' }, LLEVAN_GENTE],
    ['GET /v1/socios', null, TODOS],
    ['GET /v1/compus', null, LLEVAN_GENTE],
    ['POST /v1/compus/quitar', { compu: compuDe('perdida') }, LLEVAN_GENTE],
    ['POST /v1/personas/invitar', { id: 'titular' }, ['titular']],
    ['POST /v1/compus/quitar', { compu: compuDe('la otra del titular') }, LLEVAN_GENTE],
    ['POST /v1/compu/estado', { app: '1' }, TODOS],
    ['POST /v1/compu/informar', { persona: 'Rosa Peña' }, TODOS],
    ['POST /v1/compu/latido', {}, TODOS],
    ['POST /v1/compu/capacidad', { por_semana: 40, hace_papeles: true }, TODOS],
    ['GET /v1/tablero', null, TODOS],
    ['GET /v1/capacidad', null, TODOS],
    // Quien la lleva en su compu lee su reparto; lo aprueba el encargado o el socio de esa auditoría.
    [`GET /v1/reparto?empresa=${delSocio}&ejercicio=2026`, null, ['titular', 'socio', 'auxiliar']],
    ['POST /v1/reparto', { ...una, papeles: [] }, SOCIOS],
    ['POST /v1/reparto', { ...una, empresa: delTitular, papeles: [] }, ['titular']],
    ['GET /v1/auditorias', null, TODOS],
    ['GET /v1/encargados', null, ['titular', 'socio', 'administra', 'encargada']],
    ['POST /v1/encargados', { empresa: delTitular, persona: ids.encargada }, ['titular']],
    ['POST /v1/encargados', { empresa: delTitular, persona: null }, ['titular']],
    ['POST /v1/encargados', { persona: ids.encargada, empresas: [delSocio] }, SOCIOS],
    ['POST /v1/encargados', { persona: ids.encargada, empresas: [] }, SOCIOS],
    ['POST /v1/encargados', { empresa: sinFirma, persona: ids.encargada }, SOCIOS],
    ['GET /v1/accesos', null, LLEVAN_GENTE],
    [`GET /v1/accesos?empresa=${delSocio}`, null, ['titular', 'socio', 'administra']],
    [`GET /v1/accesos?empresa=${delTitular}`, null, LLEVAN_GENTE],
    ['GET /v1/equipos', null, LLEVAN_GENTE],
    ['POST /v1/equipos', equipo, LLEVAN_GENTE],
    // Desde aquí está en un equipo que la ve.
    [`GET /v1/accesos?empresa=${delTitular}`, null, ['titular', 'administra', 'encargada']],
    // Quien perdió el acceso todavía avisa que borró su copia.
    ['POST /v1/accesos', { eventos: [evento] }, [...TODOS, 'sin acceso']],
    ['POST /v1/vistas/abierta', evento, TODOS],
    ['POST /v1/vistas/copia', { prender: true }, LLEVAN_GENTE],
    // La copia la manda la compu que lleva la auditoría, y la ve quien ve la auditoría.
    ['POST /v1/vistas/como-esta', copia, ['auxiliar']],
    ['POST /v1/vistas/piezas', copia, ['auxiliar']],
    ['POST /v1/vistas/publicar', { ...copia, version: 1, epoca: 1 }, ['auxiliar']],
    ['POST /v1/vistas', {}, TODOS],
    ['POST /v1/vistas/traer', { ...copia, compu }, VEN],
    [
      'POST /v1/papeles',
      { ...copia, compu, id: 'f'.repeat(32), papel: 'a'.repeat(32) },
      ['auxiliar'],
    ],
    ['POST /v1/papeles/como-va', { id: 'f'.repeat(32) }, ['auxiliar']],
    ['POST /v1/papeles/servir', { id: 'f'.repeat(32), epoca: 1, dicho: 'eA==' }, ['auxiliar']],
    ['POST /v1/vistas/mandar', copia, ['titular', 'socio', 'administra', 'encargada']],
    ['POST /v1/vistas/quitar', copia, TODOS],
    ['POST /v1/rutina/apartar', dia, TODOS],
    ['POST /v1/rutina/terminar', dia, TODOS],
    ['GET /v1/firmas', null, TODOS],
    // A un auxiliar no le toca.
    [
      'POST /v1/firmas',
      { huella: 'f'.repeat(64), auditoria: delTitular, ejercicio: '2026' },
      ['titular', 'socio', 'administra', 'encargada'],
    ],
    // Lo que decide el socio lo confirma él, y lo aplica la compu que lleva la auditoría.
    ['POST /v1/decisiones', decision, ['socio']],
    ['POST /v1/decisiones/confirmar', decision, ['socio']],
    ['POST /v1/decisiones/tomar', { id: decision.id }, ['auxiliar']],
    [
      'POST /v1/decisiones/quedo',
      { id: decision.id, estado: 'aplicada', resultado: 'x' },
      ['auxiliar'],
    ],
    // Lo que se cuenta en un celular lo recibe la compu que lleva la auditoría.
    [
      'POST /v1/conteos',
      { id: 'c'.repeat(32), empresa: delSocio, compu, epoca: 1, pieza: 'eA==' },
      ['socio'],
    ],
    ['GET /v1/conteos/por-recibir', null, TODOS],
    ['POST /v1/conteos/traer', { id: 'c'.repeat(32) }, ['auxiliar']],
    ['POST /v1/conteos/llegaron', { ids: ['c'.repeat(32)] }, TODOS],
    ['POST /v1/decisiones/retirar', { id: 'e'.repeat(32), si_llego: true }, TODOS],
    ['GET /v1/decisiones', null, TODOS],
    ['GET /v1/decisiones/por-aplicar', null, TODOS],
    ['POST /v1/celulares/invitar', celular, ['titular', 'socio', 'administra', 'encargada']],
    ['GET /v1/celulares', null, TODOS],
    ['POST /v1/celulares/quitar', { id: deLaEncargada.id }, [...LLEVAN_GENTE, 'encargada']],
    ['POST /v1/celulares/llave', {}, LLEVAN_GENTE],
    // Los avisos los prende cada celular.
    ['GET /v1/celulares/avisos', null, []],
    ['POST /v1/celulares/avisos', { direccion: null }, []],
    ['POST /v1/tiempo', { ...una, ...medido }, TODOS],
    ['GET /v1/tiempo', null, LLEVAN_GENTE],
    ['POST /v1/tiempo/horas', { horas: 100 }, LLEVAN_GENTE],
    ['GET /v1/honorarios', null, SOCIOS],
    ['POST /v1/honorarios', { ...una, monto: 1 }, SOCIOS],
    ['GET /v1/capacitacion', null, TODOS],
    ['POST /v1/capacitacion', curso, TODOS],
    ['POST /v1/capacitacion', { ...curso, id: ids.otra }, LLEVAN_GENTE],
    [
      'POST /v1/capacitacion',
      { competencia: 'Bien', id: ids.otra },
      ['titular', 'socio', 'administra'],
    ],
    // De uno mismo, nadie.
    ['POST /v1/capacitacion', { competencia: 'Muy bien' }, []],
    // Mientras nadie acepte responder por la calidad, el titular.
    [
      'POST /v1/despacho/expediente',
      { version: '0.1.0', conclusion: 'Se revisó contra nuestro equipo.' },
      ['titular'],
    ],
    ['POST /v1/despacho/politicas', { filtros_polizas: false }, ['titular', 'socio']],
    ['POST /v1/despacho/responsables', { papel: 'final', id: ids.socio }, ['titular']],
    ['POST /v1/despacho/responsables', { aceptar: 'final' }, ['socio']],
    // Cada quien confirma la suya.
    [`GET /v1/despacho/independencia?empresa=${delSocio}`, null, TODOS],
    ['GET /v1/despacho/calidad', null, TODOS],
    [
      'POST /v1/despacho/calidad',
      { tipo: 'independencia', anio: anioDe({ ahora: Date.now() }) },
      TODOS,
    ],
    // El socio ya aceptó ser el responsable final; de lo demás responde el titular, mientras nadie.
    ['POST /v1/despacho/calidad', valoracion, ['socio']],
    ['POST /v1/despacho/calidad', { tipo: 'ciclo', anios: 2 }, ['titular']],
    ['POST /v1/despacho/calidad', consulta, TODOS],
    ['POST /v1/comentarios', { tipo: 'sugerencia', texto: 'Que abra antes.' }, TODOS],
    ['GET /v1/plantillas', null, TODOS],
    ['GET /v1/plantillas/archivo?ruta=PLANTILLAS_PREDETERMINADAS.tsv', null, TODOS],
    ['POST /v1/plantillas/ofrecer', { papel: 'P', ejemplo: 'x', forma: 'f' }, TODOS],
    ['GET /v1/lo-nuevo', null, TODOS],
    ['POST /v1/auditorias/anunciar', { auditorias: [] }, TODOS],
  ];
  for (const [ruta, cuerpo, pueden] of casos) {
    const codigos = new Map<Quien, number>();
    for (const quien of GENTE) codigos.set(quien, (await pedir(quien, ruta, cuerpo)).codigo);
    const de = (codigo: number) => GENTE.filter(quien => codigos.get(quien) === codigo);
    const que = `${ruta} ${JSON.stringify(cuerpo)}`;
    assert.deepEqual(de(200).sort(), [...pueden].sort(), que);
    const deFuera = (['extraña', 'sin acceso'] as const).filter(una => !pueden.includes(una));
    assert.deepEqual(de(401), deFuera, que);
    assert.equal(de(200).length + de(401).length + de(403).length, GENTE.length, que);
  }
  const probadas = new Set(casos.map(([ruta]) => ruta.split('?')[0]));
  assert.deepEqual(
    Object.keys(RUTAS).filter(ruta => !probadas.has(ruta)),
    [],
  );
});
