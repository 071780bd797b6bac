#pragma once

// Makes known the windows of purchases, sales, their returns, and transfers.
void registerGoodsDocuments();
