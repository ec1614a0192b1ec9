// A target needs a source, also that of a part which has only tests, or no header.
