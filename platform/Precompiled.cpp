// The shared precompiled header is built with this file.
