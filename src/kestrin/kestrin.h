#pragma once

// Connects the database and makes the books ready. False, after a message, when that fails.
bool connectBooks();
