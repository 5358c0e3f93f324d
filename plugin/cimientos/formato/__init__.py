"""El formato del despacho: cómo se ve un papel en Excel y en Word."""
