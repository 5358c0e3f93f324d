"""Lo que contestaron, con lo que citan."""
